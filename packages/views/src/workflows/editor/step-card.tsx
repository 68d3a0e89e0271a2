import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { WorkflowHandoff } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStepHandlerLabel } from '@quorvel/core/issue-workflows/use-step-handler-label.ts'
import type { DraftColumn } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { modeOf, stepHandlerActor } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { DragGrip } from '@quorvel/ui/drag/drag-grip.tsx'
import { dragItem } from '@quorvel/ui/drag/marks.ts'
import { CornerDownRight, UserRound } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ColumnGlyph, useColumnLabel } from './column-label.tsx'

interface StepCardProps {
  column: DraftColumn
  isOff: boolean
  /** Whether new issues start in this column. */
  isStart: boolean
  handoff: WorkflowHandoff | undefined
  /** The name of the status to which the column's agent moves finished issues, or an empty text. */
  nextLabel: string
  isSelected: boolean
  onSelect: () => void
  /** Switch for including the column in the workflow. Undefined for required columns. */
  toggle: { checked: boolean; disabled: boolean; onChange: (checked: boolean) => void } | undefined
  /** Whether the user can move the column to another position. */
  isSortable: boolean
}

/** Extends a button's click area and focus ring to the whole card. */
const wholeCard =
  'outline-none after:absolute after:-inset-px after:rounded-card focus-visible:after:outline-2 focus-visible:after:outline-offset-2 focus-visible:after:outline-ring'

/** Shows a column of a workflow, and who is assigned to issues that enter it. */
export function StepCard({
  column,
  isOff,
  isStart,
  handoff,
  nextLabel,
  isSelected,
  onSelect,
  toggle,
  isSortable,
}: StepCardProps) {
  const { t } = useT('issues')
  const label = useColumnLabel()(column)
  const reorder = t(($) => $.workflows.editor.reorder, { status: label })
  return (
    <li
      {...dragItem(column.id, { kind: 'workflow-step', isDisabled: !isSortable })}
      className={cn(
        'relative flex items-center gap-1 rounded-card border bg-surface pr-3 pl-1 data-dragged:z-1 data-dragged:shadow-menu',
        isSelected ? 'border-primary bg-accent' : 'border-surface-border hover:bg-surface-hover',
        isOff && !isSelected && 'border-dashed bg-transparent',
      )}
    >
      {isSortable ? <DragGrip label={reorder} className="relative z-1" /> : <span className="w-6 flex-none" />}
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={onSelect}
        className={cn(
          wholeCard,
          'flex min-w-0 flex-1 flex-col gap-0.5 py-2.5 text-left',
          isOff && 'text-muted-foreground',
        )}
      >
        <span className="flex min-w-0 items-center gap-2 text-label">
          <ColumnGlyph column={column} className="size-3.5 flex-none" />
          <span className="truncate">{label}</span>
          {isStart && (
            <Badge variant="outline" className="bg-surface">
              {t(($) => $.workflows.editor.start)}
            </Badge>
          )}
          {'new_name' in column && (
            <Badge variant="outline" className="bg-surface">
              {t(($) => $.workflows.editor.new_badge)}
            </Badge>
          )}
        </span>
        <span className="flex min-w-0 items-center gap-1.5 pl-5.5 text-caption text-muted-foreground">
          {isOff ? (
            t(($) => $.workflows.editor.step_off_short)
          ) : (
            <HandoffLine handoff={handoff} nextLabel={nextLabel} />
          )}
        </span>
      </button>
      {toggle && (
        <Switch
          size="sm"
          checked={toggle.checked}
          disabled={toggle.disabled}
          aria-label={t(($) => $.workflows.editor.include_status, { status: label })}
          onCheckedChange={toggle.onChange}
          className="relative z-1"
        />
      )}
    </li>
  )
}

function HandoffLine({ handoff, nextLabel }: Pick<StepCardProps, 'handoff' | 'nextLabel'>) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const handler = useStepHandlerLabel(null)(handoff)
  if (!handoff || !handler)
    return (
      <>
        <UserRound size={12} aria-hidden className="flex-none" />
        {t(($) => $.workflows.handler.none)}
      </>
    )
  const actor = stepHandlerActor(handoff, null)
  return (
    <>
      <CornerDownRight size={12} aria-hidden className="flex-none" />
      <span className="flex-none">{t(($) => $.workflows.editor.card_hand_to)}</span>
      {actor && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
      <span className="truncate text-foreground">{actor ? getActorName(actor.type, actor.id) : handler}</span>
      {modeOf(handoff.handler) === 'agent' && nextLabel && (
        <span className="truncate">· {t(($) => $.workflows.editor.card_then, { status: nextLabel })}</span>
      )}
    </>
  )
}
