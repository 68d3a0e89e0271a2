import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useAttachLabelToIssue } from '@quorvel/core/labels/issue-label-mutations.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useCreateReports } from './use-create-reports.tsx'

const logger = createLogger('create-issue')

/** Runs all of them and answers how many failed. */
async function countFailures(writes: readonly Promise<unknown>[], message: string): Promise<number> {
  const failures = (await Promise.allSettled(writes)).filter((result) => result.status === 'rejected')
  for (const { reason } of failures) logger.error(message, reason)
  return failures.length
}

/** What can only be written once there is an issue. Whatever fails here, the issue is there. */
export function useCreateIssueFollowUps() {
  const { mutateAsync: updateIssue } = useUpdateIssue()
  const { mutateAsync: attachLabel } = useAttachLabelToIssue()
  const { reportLostLabels, reportLostSubIssues } = useCreateReports()
  return async (issue: Issue, subIssues: readonly Issue[], labelIds: readonly string[]) => {
    const links = subIssues.map(({ id }) => updateIssue({ id, parent_issue_id: issue.id }))
    const lostLinks = await countFailures(links, 'sub-issue link failed')
    if (lostLinks > 0) reportLostSubIssues(lostLinks, links.length)

    // Older servers create the issue without them, and do not say so.
    if (labelIds.length === 0 || issue.labels) return
    const labels = labelIds.map((labelId) => attachLabel({ issueId: issue.id, labelId }))
    if ((await countFailures(labels, 'label attach fallback failed')) > 0) reportLostLabels()
  }
}
