import type { PullRequest, PullRequestAutoComplete } from '@quorvel/core/api/endpoints/source-control.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useLinkIssuePullRequest, useUnlinkIssuePullRequest } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { toast } from 'sonner'
import { prLabel } from './pull-request-texts.ts'

/** States of the merge automation in which merging no longer changes the issue's status. */
const SETTLED = new Set(['terminal', 'at_target'])

/** Returns a function that unlinks a pull request. `before` is the merge automation's state before that. */
export function useUnlinkPullRequest(issueId: string, before: PullRequestAutoComplete) {
  const { t } = useT('issues')
  const statusLabel = useStatusLabel(useWorkspaceId())
  const unlink = useUnlinkIssuePullRequest(issueId)
  const link = useLinkIssuePullRequest(issueId)
  return async (pullRequest: PullRequest): Promise<void> => {
    const pr = prLabel(pullRequest)
    const undo = () =>
      link
        .mutateAsync({ pull_request_id: pullRequest.id })
        .catch(() => toast.error(t(($) => $.pr_automation.link_failed)))
    try {
      const after = (await unlink.mutateAsync(pullRequest.id))?.auto_complete
      if (after && SETTLED.has(after.state) && !SETTLED.has(before.state)) {
        // No undo: linking it again would not restore the issue's previous status.
        const status = statusLabel(after.target_status)
        toast.success(t(($) => $.pr_automation.unlinked_moved, { pr, status }))
        return
      }
      toast.success(
        t(($) => $.pr_automation.unlinked, { pr }),
        { action: { label: t(($) => $.pr_automation.undo), onClick: () => void undo() } },
      )
    } catch {
      toast.error(t(($) => $.pr_automation.unlink_failed))
    }
  }
}
