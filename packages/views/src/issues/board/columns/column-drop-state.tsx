/*
 * Draws an overlay on a board column while a card is dragged. The functions from useBoardWorkflow
 * say whether the card may get the column's status and who would take it over, and useIsDragOver
 * says whether the card is above this column. An allowed column gets an outline while the card is
 * over it, and a forbidden one gets a message. The layers ignore the pointer and are positioned
 * against BoardColumn's section.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { Ban } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { isStatusGroup, type BoardGroup } from '../../grouping/board-group.ts'
import { useBoardWorkflow, type DropHint } from './board-workflow.tsx'

interface ColumnDropStateProps {
  group: BoardGroup
  orderLabel?: string
  /** Whether the column's status is archived. Nothing can be dropped there, and no hint is shown. */
  isArchived: boolean
}

const PILL =
  'flex max-w-full items-center gap-1.5 rounded-full border border-surface-border bg-surface-raised px-3 py-1 text-caption shadow-menu'

/**
 * An overlay that tells what a drop on the column would do. It is separate from the cards, so that they don't
 * re-render while dragging.
 */
export function ColumnDropState({ group, orderLabel, isArchived }: ColumnDropStateProps) {
  const { dropBlockedReason, dropHint } = useBoardWorkflow()
  const isOver = useIsDragOver(group.id) && !isArchived
  // Doesn't depend on isOver, so forbidden columns are marked as soon as the drag starts. The
  // card's own status gives null, as does a board where nothing is dragged.
  const blocked = isStatusGroup(group) ? dropBlockedReason(group.status) : null
  // Looked up just for the column under the card. It is null if the card already has this status
  // or if the step names nobody.
  const hint = isOver && isStatusGroup(group) ? dropHint(group.status) : null
  // Blocked stays mounted even without a reason, because it has to remember its last text.
  return (
    <>
      {isOver && blocked === null && (
        <div
          className={cn(
            'pointer-events-none absolute inset-0 flex flex-col items-center justify-end gap-3 rounded-board-column border p-1.5 pb-3',
            hint ? 'border-2 border-ring' : 'border-ring',
          )}
        >
          {orderLabel !== undefined && (
            <>
              <span className="absolute inset-0 top-10 rounded-b-board-column bg-surface-sunken/70" />
              <span className={cn(PILL, 'relative')}>{orderLabel}</span>
            </>
          )}
          {hint && <Handoff hint={hint} />}
        </div>
      )}
      <Blocked reason={blocked} />
    </>
  )
}

function Handoff({ hint: { name, actor, run } }: { hint: DropHint }) {
  const { t } = useT('issues')
  return (
    <p className="relative flex w-full items-center gap-2 rounded-board-card border border-dashed border-ring bg-surface p-3 text-caption">
      {actor && <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
      {run ? t(($) => $.workflows.board.drop_hint_run, { name }) : t(($) => $.workflows.board.drop_hint, { name })}
    </p>
  )
}

function Blocked({ reason }: { reason: string | null }) {
  // Keeps the text while the message fades out.
  const [last, setLast] = useState(reason)
  // Setting state during rendering makes React render again at once, before the old text is shown.
  // The comparison ends the loop: on the second pass both are equal. A null reason leaves the old
  // text in place.
  if (reason !== null && reason !== last) setLast(reason)
  // Nothing is rendered until there has been a first reason. The attribute is left out instead of
  // being "false", since the styles test for its presence.
  return (
    last !== null && (
      <div
        data-shown={reason !== null || undefined}
        className="pointer-events-none absolute inset-0 flex items-center justify-center rounded-board-column bg-surface-sunken/80 p-3 opacity-0 transition-opacity duration-(--duration-micro) data-shown:opacity-100 data-shown:duration-(--duration-fast) motion-reduce:transition-none starting:data-shown:opacity-0"
      >
        <span className={PILL}>
          <Ban className="size-3.5 flex-none" />
          {reason ?? last}
        </span>
      </div>
    )
  )
}
