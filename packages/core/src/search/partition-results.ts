import { issueBehavesAs } from '../issues/status-category.ts'
import type { Issue } from '../types/issue.ts'
import type { Project } from '../types/project.ts'
import { isIssueDirectHit, isProjectDirectHit } from './direct-hits.ts'

/** The entries for which `isCancelled` holds, and the others, each in their order. */
export function partitionStable<Entry>(entries: readonly Entry[], isCancelled: (entry: Entry) => boolean) {
  const [live, cancelled]: [Entry[], Entry[]] = [[], []]
  for (const entry of entries) (isCancelled(entry) ? cancelled : live).push(entry)
  return { live, cancelled }
}

/** Puts aside what was cancelled, unless the words name it. To be shown as live projects, live issues, cancelled projects, cancelled issues. */
export function partitionAggregatedSearchResults<FoundIssue extends Issue, FoundProject extends Project>(
  issues: readonly FoundIssue[],
  projects: readonly FoundProject[],
  query: string,
) {
  const foundIssues = partitionStable(
    issues,
    (issue) => issueBehavesAs(issue, 'closed') && !isIssueDirectHit(issue, query),
  )
  const foundProjects = partitionStable(
    projects,
    (project) => project.status === 'cancelled' && !isProjectDirectHit(project, query),
  )
  return {
    liveProjects: foundProjects.live,
    liveIssues: foundIssues.live,
    cancelledProjects: foundProjects.cancelled,
    cancelledIssues: foundIssues.cancelled,
    hasCancelled: foundProjects.cancelled.length + foundIssues.cancelled.length > 0,
  }
}
