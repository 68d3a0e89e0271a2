import type { ActorNames } from '@quorvel/core/actors/actor-names.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import {
  isBuiltInIssueStatus,
  normalizeIssueStatusCategory,
  BUILT_IN_STATUS_CATEGORY,
} from '@quorvel/core/issues/status-category.ts'
import type { Issue, IssueStatusCategory } from '@quorvel/core/types/issue.ts'

/** Describes what the user has to confirm before a change starts an agent. This is the data of the dialog "issue-run-confirm". */
export interface RunConfirmIntent {
  issueIds: string[]
  /** "assign": the issue is assigned to an agent. "promote": an issue that is already assigned to an agent leaves the backlog. */
  mode: 'assign' | 'promote'
  assigneeType: 'agent' | 'squad'
  assigneeId: string
  /** The status that the issue moves to. */
  status?: string
  /** When several issues change: one entry for each issue whose assigned agent would start working. */
  starting?: readonly Pick<RunConfirmIntent, 'issueIds' | 'assigneeType' | 'assigneeId'>[]
  /** Whether to stop the runs of the issues' previous assignees. */
  stopsPreviousRuns?: boolean | undefined
  /** The assignee's name. If missing, it is looked up by `assigneeId`. */
  assigneeName?: string
  /** Called once the server has applied the change to all issues. */
  onApplied?: () => void
}

type Catalog = Pick<IssueStatusCatalog, 'entryOf'>

/** Get them from `useRunRules`. */
export type RunRules = Catalog & Pick<ActorNames, 'takesWork'>

/** Returns the category of a status, or null if the status is unknown. The catalog itself would guess "unstarted" for it. */
export const resolveStatusCategory = (
  status: string,
  carriedCategory: string | null | undefined,
  { entryOf }: Catalog,
): IssueStatusCategory | null =>
  normalizeIssueStatusCategory(carriedCategory) ??
  (isBuiltInIssueStatus(status)
    ? BUILT_IN_STATUS_CATEGORY[status]
    : normalizeIssueStatusCategory(entryOf(status)?.category))

const startsAgents = (type: string | null | undefined): type is 'agent' | 'squad' =>
  type === 'agent' || type === 'squad'
const NEVER_STARTS = new Set<IssueStatusCategory | null>(['done', 'closed'])

/**
 * Returns what the user has to confirm because the change would start an agent, or null if it starts none. A status of unknown category is
 * treated as one that starts the agent.
 */
export function runConfirmIntent(
  issue: Pick<Issue, 'id' | 'status' | 'status_category' | 'assignee_type' | 'assignee_id'>,
  updates: Pick<IssueUpdate, 'status' | 'assignee_type' | 'assignee_id'>,
  rules: RunRules,
): RunConfirmIntent | null {
  const isParked = issue.status === 'backlog'
  if (startsAgents(updates.assignee_type) && updates.assignee_id && !isParked) {
    const { assignee_type: assigneeType, assignee_id: assigneeId } = updates
    return { issueIds: [issue.id], mode: 'assign', assigneeType, assigneeId }
  }
  const { status } = updates
  const { assignee_type: assigneeType, assignee_id: assigneeId } = issue
  if (!status || status === issue.status || status === 'backlog' || !startsAgents(assigneeType) || !assigneeId)
    return null
  if (rules.takesWork(assigneeType, assigneeId) === false) return null
  const wakes = isParked || resolveStatusCategory(issue.status, issue.status_category, rules) === null
  if (!wakes || NEVER_STARTS.has(resolveStatusCategory(status, null, rules))) return null
  return { issueIds: [issue.id], mode: 'promote', assigneeType, assigneeId, status }
}

/** Like `runConfirmIntent`, for a change of several issues. */
export function batchRunConfirmIntent(
  issues: readonly Parameters<typeof runConfirmIntent>[0][],
  updates: Parameters<typeof runConfirmIntent>[1],
  rules: RunRules,
): RunConfirmIntent | null {
  const starting = issues.flatMap((issue) => runConfirmIntent(issue, updates, rules) ?? [])
  const [first] = starting
  return first ? { ...first, issueIds: issues.map(({ id }) => id), starting } : null
}
