/*
 * Shows the issues with one status in a large dialog. The outer component decides whether the
 * dialog is open and which status it shows, and the inner one sets up a list store and a filter
 * for that status. Both are created only once, so a key of workspace and status mounts the inner
 * component anew when either changes.
 */
import { baselineFromQuery } from '@quorvel/core/issues/filters/view-baseline.ts'
import { createIssueStatusListStore } from '@quorvel/core/issues/stores/status-list-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { ArrowLeft } from 'lucide-react'
import { useState } from 'react'
import { IssueSurfaceWithStore } from '../issues/surface/issue-surface.tsx'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'

interface StatusIssueInspectionProps {
  /** The status whose issues are listed. The list is open while this is set. */
  status: IssueStatus | undefined
  /**
   * Must clear the status, because the dialog has no open state of its own.
   */
  onClose: () => void
}

/** Lists the issues with a status, so that the user can change the status of several at once. */
export function StatusIssueInspection({ status, onClose }: StatusIssueInspectionProps) {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  // Closes the list if the user switches to another workspace while it is open. A status without a
  // workspace_id is accepted in any workspace.
  const isOpen = status !== undefined && (!status.workspace_id || status.workspace_id === ws)
  // Holds on to the last status, so that the title and the list don't vanish while the dialog is
  // closing.
  const shown = useLastWhileOpen(isOpen, status)
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="flex h-[85vh] flex-col gap-0 overflow-hidden p-0 sm:max-w-4xl">
        <header className="flex flex-none items-center gap-2 border-b py-4 pr-14 pl-3">
          <Button variant="ghost" size="sm" onClick={onClose}>
            <ArrowLeft />
            {t(($) => $.issue_statuses.title)}
          </Button>
          <DialogTitle className="truncate">{shown?.name}</DialogTitle>
        </header>
        {shown && <StatusIssues key={`${ws}:${shown.key}`} statusKey={shown.key} />}
      </DialogContent>
    </Dialog>
  )
}

function StatusIssues({ statusKey }: { statusKey: string }) {
  // The function form creates the store on the first render only. A new store in each render would
  // lose the state of the list.
  const [store] = useState(() => createIssueStatusListStore(statusKey))
  const [baseline] = useState(() => baselineFromQuery({ statusFilters: [statusKey] }))
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <IssueSurfaceWithStore
        store={store}
        baseline={baseline}
        scope={{ type: 'workspace' }}
        modes={['list']}
        batchToolbar="always"
        allowCreate={false}
      />
    </div>
  )
}
