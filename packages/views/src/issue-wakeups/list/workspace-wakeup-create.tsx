import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useRef, useState } from 'react'
import { IssuePickerModal } from '../../issues/dialogs/pick-issue/issue-picker-modal.tsx'
import { WakeupCreateForm } from '../create/wakeup-create-form.tsx'

interface WorkspaceWakeupCreateProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Asks for the issue first, then shows the form for a new rule. */
export function WorkspaceWakeupCreate({ open, onOpenChange }: WorkspaceWakeupCreateProps) {
  const { t } = useT('autopilots')
  const ws = useWorkspaceId()
  const [issue, setIssue] = useState<Issue>()
  /** The picker also closes after a choice, and only closing it without one ends the flow. */
  const hasPicked = useRef(false)
  /** Keeps the dialog open during a request, so that a refusal can be seen. */
  const isBusy = useRef(false)
  const end = () => {
    setIssue(undefined)
    hasPicked.current = false
    onOpenChange(false)
  }
  return (
    <>
      <IssuePickerModal
        open={open && !issue}
        onOpenChange={(isOpen) => !isOpen && !hasPicked.current && end()}
        title={t(($) => $.wakeups.create_pick_issue)}
        description={t(($) => $.wakeups.create_pick_issue_description)}
        excludeIds={[]}
        isSelectable={({ status }) => status !== 'done' && status !== 'cancelled'}
        onSelect={(picked) => {
          hasPicked.current = true
          setIssue(picked)
        }}
      />
      <Dialog open={open && issue !== undefined} onOpenChange={(isOpen) => !isOpen && !isBusy.current && end()}>
        <DialogContent className="sm:max-w-lg">
          {issue && (
            <WakeupCreateForm
              workspaceId={ws}
              issueId={issue.id}
              defaultAgentId={issue.assignee_type === 'agent' ? (issue.assignee_id ?? '') : ''}
              onBusy={(busy) => {
                isBusy.current = busy
              }}
              onClose={end}
              inDialog
            />
          )}
        </DialogContent>
      </Dialog>
    </>
  )
}
