import type { Issue } from '../../types/issue.ts'
import { actorValue } from './actor-value.ts'
import { FILTER_NONE_VALUE, type FilterDimension } from './dimensions.ts'
import { dueDateMatches } from './due-dates.ts'
import { isIssueWaiting } from './relation-predicates.ts'

/** Data about the viewer that relations need. A set is absent until it has loaded. */
export interface IssueRelationContext {
  userId: string
  subscribedIssueIds?: ReadonlySet<string>
  myAgentIds?: ReadonlySet<string>
  mySquadIds?: ReadonlySet<string>
}

/** Data that the page has loaded. Conditions on absent data can't be evaluated. */
export interface IssueFilterContext {
  runningIssueIds?: ReadonlySet<string>
  activeIssueIds?: ReadonlySet<string>
  unreadIssueIds?: ReadonlySet<string>
  projectStatusById?: ReadonlyMap<string, string>
  relation?: IssueRelationContext
  /** The viewer's current day, YYYY-MM-DD. Defaults to the system's. */
  today?: string
}

/** Whether an issue matches. Undefined if the page lacks the data to decide. */
export type MatchResult = boolean | undefined

type Matcher = (issue: Issue, values: readonly string[], context: IssueFilterContext, today: string) => MatchResult

const actorOf = (type: Issue['assignee_type'], id: string | null | undefined) =>
  type && id ? actorValue({ type, id }) : FILTER_NONE_VALUE

const matchers: Record<FilterDimension, Matcher> = {
  status: ({ status }, values) => values.includes(status),
  priority: ({ priority }, values) => values.includes(priority),
  assignee: ({ assignee_type, assignee_id }, values) => values.includes(actorOf(assignee_type, assignee_id)),
  creator: ({ creator_type, creator_id }, values) => values.includes(actorOf(creator_type, creator_id)),
  project: ({ project_id }, values) => values.includes(project_id ?? FILTER_NONE_VALUE),
  projectStatus: ({ project_id }, values, { projectStatusById }) =>
    projectStatusById && values.includes(projectStatusById.get(project_id ?? '') ?? ''),
  label: ({ labels = [] }, values) => labels.some(({ id }) => values.includes(id)),
  relation: (issue, values, { relation }) => relation && issueMatchesRelations(issue, values, relation),
  dueDate: ({ due_date }, values, _, today) => values.some((bucket) => dueDateMatches(due_date, bucket, today)),
}

/** Whether the issue has one of the values, in the format of a condition. */
export const issueMatchesDimension = (
  issue: Issue,
  dimension: FilterDimension,
  values: readonly string[],
  context: IssueFilterContext,
  today: string,
): MatchResult => matchers[dimension](issue, values, context, today)

export function issueMatchesRelation(issue: Issue, relation: string, viewer: IssueRelationContext): MatchResult {
  const { assignee_type, assignee_id, creator_type, creator_id, requester_id } = issue
  switch (relation) {
    case 'blocked':
      return isIssueWaiting(issue)
    case 'subscribed':
      return viewer.subscribedIssueIds?.has(issue.id)
    case 'assigned':
      return assignee_type === 'member' && assignee_id === viewer.userId
    case 'created':
      if (creator_type === 'member') return creator_id === viewer.userId
      return requester_id === undefined ? undefined : requester_id === viewer.userId
    case 'my_agents':
      if (assignee_type === 'agent') return viewer.myAgentIds?.has(assignee_id ?? '')
      return assignee_type === 'squad' ? viewer.mySquadIds?.has(assignee_id ?? '') : false
    default:
      return undefined
  }
}

/** Whether one of the relations matches. Undefined if none does but some can't be evaluated. */
export function issueMatchesRelations(
  issue: Issue,
  relations: readonly string[],
  viewer: IssueRelationContext,
): MatchResult {
  const answers = relations.map((relation) => issueMatchesRelation(issue, relation, viewer))
  if (answers.includes(true)) return true
  return answers.includes(undefined) ? undefined : false
}
