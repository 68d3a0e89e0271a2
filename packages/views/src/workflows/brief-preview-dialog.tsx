import { api } from '@quorvel/core/api/client.ts'
import type { IssueWorkflowStep } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { issueWorkflowKeys } from '@quorvel/core/issue-workflows/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useQuery } from '@tanstack/react-query'
import { BriefBlock } from './brief-block.tsx'

interface BriefPreviewDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  workflowId: string
  projectId?: string
  /** The edited step, including unsaved changes. */
  step: IssueWorkflowStep
}

/** Previews the instructions that an agent would receive for issues in a column. */
export function BriefPreviewDialog({ open, onOpenChange, workflowId, projectId, step }: BriefPreviewDialogProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const status = useStatusLabel(ws)(step.status_key)
  const { status_key, handler, instructions, next_status_key, back_status_key } = step
  const { data: brief = '', isPending } = useQuery({
    queryKey: [...issueWorkflowKeys.all(ws), 'brief-preview', workflowId, projectId ?? '', JSON.stringify(step)],
    queryFn: () =>
      api.previewWorkflowBrief(workflowId, {
        status_key,
        ...(projectId && { project_id: projectId }),
        handler,
        instructions,
        next_status_key,
        back_status_key,
      }),
    enabled: open && ws !== '',
  })
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>{t(($) => $.workflows.editor.preview_title, { status })}</DialogTitle>
          <DialogDescription>{t(($) => $.workflows.editor.preview_description)}</DialogDescription>
        </DialogHeader>
        <BriefBlock brief={brief} loading={isPending} />
      </DialogContent>
    </Dialog>
  )
}
