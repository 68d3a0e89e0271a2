import { issueBehavesAs } from '../issues/status-category.ts'
import type { Issue } from '../types/issue.ts'
import type { Project } from '../types/project.ts'
import { isIssueDirectHit, isProjectDirectHit } from './direct-hits.ts'

/** Splits entries into those that match a condition and the others. Both keep their order. */
export function partitionStable<Entry>(entries: readonly Entry[], holds: (entry: Entry) => boolean) {
  const [matching, others]: [Entry[], Entry[]] = [[], []]
  for (const entry of entries) (holds(entry) ? matching : others).push(entry)
  return [matching, others] as const
}

/**
 * Separates cancelled projects and issues from the others, unless the search names them directly. Display them in this
 * order: active projects, active issues, cancelled projects, cancelled issues.
 */
export function partitionAggregatedSearchResults<FoundIssue extends Issue, FoundProject extends Project>(
  issues: readonly FoundIssue[],
  projects: readonly FoundProject[],
  query: string,
) {
  const [cancelledIssues, liveIssues] = partitionStable(
    issues,
    (issue) => issueBehavesAs(issue, 'closed') && !isIssueDirectHit(issue, query),
  )
  const [cancelledProjects, liveProjects] = partitionStable(
    projects,
    (project) => project.status === 'cancelled' && !isProjectDirectHit(project, query),
  )
  const hasCancelled = cancelledProjects.length + cancelledIssues.length > 0
  return { liveProjects, liveIssues, cancelledProjects, cancelledIssues, hasCancelled }
}
