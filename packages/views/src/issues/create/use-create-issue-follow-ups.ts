import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useAttachLabelToIssue } from '@quorvel/core/labels/issue-label-mutations.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useCreateReports } from './use-create-reports.tsx'

const logger = createLogger('create-issue')

/** Waits for all requests and returns how many have failed. */
async function countFailures(writes: readonly Promise<unknown>[], message: string): Promise<number> {
  const failures = (await Promise.allSettled(writes)).filter((result) => result.status === 'rejected')
  for (const { reason } of failures) logger.error(message, reason)
  return failures.length
}

/** Returns a function that sends the requests which need the new issue's id. Failures are shown, but the issue stays. */
export function useCreateIssueFollowUps() {
  const { mutateAsync: updateIssue } = useUpdateIssue()
  const { mutateAsync: attachLabel } = useAttachLabelToIssue()
  const { reportLostLabels, reportLostSubIssues } = useCreateReports()
  return async (issue: Issue, subIssues: readonly Issue[], labelIds: readonly string[]) => {
    const links = subIssues.map(({ id }) => updateIssue({ id, parent_issue_id: issue.id }))
    const lostLinks = await countFailures(links, 'sub-issue link failed')
    if (lostLinks > 0) reportLostSubIssues(lostLinks, links.length)

    // Older servers ignore the labels when creating an issue. They also omit `labels` from the response, which shows that the labels must
    // be added separately.
    if (labelIds.length === 0 || issue.labels) return
    const labels = labelIds.map((labelId) => attachLabel({ issueId: issue.id, labelId }))
    if ((await countFailures(labels, 'label attach fallback failed')) > 0) reportLostLabels()
  }
}
