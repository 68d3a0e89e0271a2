import type { IssueWorkflow, IssueWorkflowStep, WorkflowHandoff } from '@quorvel/core/api/endpoints/workflows.ts'
import { columnKey, NO_HANDOFF, type DraftColumn } from '@quorvel/core/issue-workflows/workflow-draft.ts'
import { statusAcceptsHandoff } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { StatusName } from '../../issues/glyphs/status-name.tsx'
import { HandoffFields } from '../handoff-fields.tsx'
import { ColumnGlyph, useColumnLabel } from './column-label.tsx'

interface StepDetailProps {
  column: DraftColumn
  isOff: boolean
  handoff: WorkflowHandoff | undefined
  /** The columns that can be selected as the next or previous one. */
  flow: Pick<IssueWorkflow, 'steps'>
  /** The column to which issues go next unless the handoff names another one. */
  defaultNextLabel: string
  canEdit: boolean
  /** The statuses that the column can be changed to. Undefined if its status can't be changed. */
  statusOptions: readonly string[] | undefined
  onReplaceStatus: (statusKey: string) => void
  onRemove: (() => void) | undefined
  onPatch: (patch: Partial<IssueWorkflowStep>) => void
  onPreview: (() => void) | undefined
}

const DetailField = ({ label, hint, children }: { label: string; hint?: string; children: ReactNode }) => (
  <div className="flex flex-col gap-1.5">
    <h3 className="text-label">{label}</h3>
    {children}
    {hint && <p className="text-caption text-muted-foreground">{hint}</p>}
  </div>
)

/** Edits the selected column: its status, and who is assigned to issues that enter it. */
export function StepDetail({
  column,
  isOff,
  handoff = NO_HANDOFF,
  flow,
  defaultNextLabel,
  canEdit,
  statusOptions,
  onReplaceStatus,
  onRemove,
  onPatch,
  onPreview,
}: StepDetailProps) {
  const { t } = useT('issues')
  const label = useColumnLabel()(column)
  const isNew = 'new_name' in column
  // Saving removes destinations that have left the workflow.
  const destination = (key: string | undefined) =>
    flow.steps.some(({ status_key }) => status_key === key) ? key : undefined
  const acceptsHandoff = isNew || statusAcceptsHandoff(column.status_key)
  const name = (
    <>
      <ColumnGlyph column={column} className="size-3.5 flex-none" />
      <span className="truncate">{label}</span>
    </>
  )
  return (
    <section
      aria-label={label}
      className="flex flex-col gap-4 rounded-card border border-surface-border bg-surface p-4 @3xl/editor:sticky @3xl/editor:top-4"
    >
      <header className="flex min-w-0 items-center gap-2">
        <ColumnGlyph column={column} className="size-4 flex-none" />
        <h2 className="truncate text-title-sm">{label}</h2>
        {isNew ? (
          <Badge variant="outline">{t(($) => $.workflows.editor.new_badge)}</Badge>
        ) : (
          <span className="truncate font-mono text-caption text-faint-foreground">{column.status_key}</span>
        )}
        {onRemove && (
          <Button variant="ghost" size="sm" className="-mr-2 ml-auto text-destructive" onClick={onRemove}>
            {t(($) => $.workflows.editor.remove)}
          </Button>
        )}
      </header>
      <DetailField
        label={t(($) => $.workflows.editor.status)}
        hint={isNew ? t(($) => $.workflows.editor.status_new_hint) : t(($) => $.workflows.editor.status_hint)}
      >
        {statusOptions && canEdit ? (
          <DropdownMenu>
            <DropdownMenuTrigger render={<Button variant="outline" className="w-full justify-start font-normal" />}>
              {name}
              <ChevronDown className="ml-auto text-muted-foreground" />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="start" className="max-h-80 min-w-56">
              {statusOptions.length === 0 && (
                <p className="px-2 py-1.5 text-caption text-muted-foreground">
                  {t(($) => $.workflows.editor.no_other_status)}
                </p>
              )}
              {statusOptions.map((key) => (
                <DropdownMenuItem key={key} onClick={() => onReplaceStatus(key)}>
                  <StatusName status={key} />
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        ) : (
          <span className="flex h-(--button-height) items-center gap-2 rounded-md border border-border bg-muted/50 px-3 text-label font-normal">
            {name}
          </span>
        )}
      </DetailField>
      {isOff || !acceptsHandoff ? (
        <DetailField label={t(($) => $.workflows.editor.on_enter)}>
          <p className="text-label font-normal text-muted-foreground">
            {isOff ? t(($) => $.workflows.editor.step_off) : t(($) => $.workflows.editor.no_handoff_step)}
          </p>
        </DetailField>
      ) : (
        <HandoffFields
          key={column.id}
          step={{
            status_key: columnKey(column),
            ...handoff,
            next_status_key: destination(handoff.next_status_key),
            back_status_key: destination(handoff.back_status_key),
          }}
          workflow={flow}
          defaultNextLabel={defaultNextLabel}
          canEdit={canEdit}
          onPatch={onPatch}
          {...(onPreview && { onPreview })}
        />
      )}
    </section>
  )
}
