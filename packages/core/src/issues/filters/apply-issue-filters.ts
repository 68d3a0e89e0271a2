import { todayDateOnly } from '../../lib/dates.ts'
import type { Issue } from '../../types/issue.ts'
import {
  type FilterDimension,
  NEGATABLE_FILTER_DIMENSIONS,
  type SimpleFilterFields,
  simpleFieldValues,
} from './dimensions.ts'
import type { FilterCondition, FilterGroup } from './filter-tree.ts'
import { propertyIdOfField } from './filter-tree.ts'
import type { IssueFilterFields } from './filter-fields.ts'
import { type MatchResult, type IssueFilterContext, issueMatchesDimension } from './match-dimensions.ts'
import { issueMatchesPropertyFilters } from './match-properties.ts'

export interface IssueFilters extends SimpleFilterFields {
  /** Applies the assignee filter even if no assignee is selected. It then matches nothing. */
  assigneeFilterActive?: boolean
  advancedFilter?: FilterGroup | null
  workingOnly?: boolean
  idleOnly?: boolean
  unreadOnly?: boolean
  showSubIssues?: boolean
}

/** Returns the matching issues in their order. The result is the same as with the server's filters. */
export function applyIssueFilters(issues: readonly Issue[], filters: IssueFilters, context: IssueFilterContext = {}) {
  const { runningIssueIds, activeIssueIds, unreadIssueIds, today = todayDateOnly() } = context
  const { assigneeFilterActive, advancedFilter, workingOnly, idleOnly, unreadOnly, showSubIssues, negatedFilters } =
    filters
  const chosen = NEGATABLE_FILTER_DIMENSIONS.map((dimension) => ({
    dimension,
    values: simpleFieldValues(filters, dimension),
    negated: negatedFilters.includes(dimension),
  })).filter(({ dimension, values }) => values.length > 0 || (dimension === 'assignee' && assigneeFilterActive))

  return issues.filter((issue) => {
    // Until their data has loaded, these three filters exclude every issue.
    if (idleOnly && activeIssueIds?.has(issue.id) !== false) return false
    if (workingOnly && !runningIssueIds?.has(issue.id)) return false
    if (unreadOnly && !unreadIssueIds?.has(issue.id)) return false
    if (showSubIssues === false && issue.parent_issue_id) return false
    return (
      // A condition that can't be evaluated here doesn't exclude the issue.
      chosen.every(
        ({ dimension, values, negated }) => issueMatchesDimension(issue, dimension, values, context, today) !== negated,
      ) &&
      (!advancedFilter || issueMatchesFilterGroup(issue, advancedFilter, context, today) !== false) &&
      issueMatchesPropertyFilters(issue, filters.propertyFilters)
    )
  })
}

/** A page's filters, and the data needed to evaluate them. */
export interface ActiveIssueFilters
  extends Omit<IssueFilterFields, 'statusFilters'>, Omit<IssueFilterContext, 'relation'> {
  /** Absent for lanes, which apply all filters except the status. */
  statusFilters?: string[]
  showSubIssues?: boolean
  relationContext?: IssueFilterContext['relation']
}

export function filterIssues(issues: readonly Issue[], active: ActiveIssueFilters): Issue[] {
  const { statusFilters = [], agentRunningFilter, agentIdleFilter, unreadFilter, relationContext } = active
  return applyIssueFilters(
    issues,
    {
      ...active,
      statusFilters,
      workingOnly: agentRunningFilter,
      idleOnly: agentIdleFilter,
      unreadOnly: unreadFilter,
    },
    { ...active, relation: relationContext },
  )
}

/** Conditions that can't be evaluated are ignored, as the server ignores empty ones. */
export function issueMatchesFilterGroup(
  issue: Issue,
  { match, children }: FilterGroup,
  context: IssueFilterContext,
  today: string,
): MatchResult {
  const decisive = match === 'any'
  let answer: MatchResult
  for (const child of children) {
    const found =
      child.type === 'group'
        ? issueMatchesFilterGroup(issue, child, context, today)
        : issueMatchesFilterCondition(issue, child, context, today)
    if (found === decisive) return decisive
    if (found !== undefined) answer = found
  }
  return answer
}

export function issueMatchesFilterCondition(
  issue: Issue,
  { field, values, negated }: FilterCondition,
  context: IssueFilterContext,
  today: string,
): MatchResult {
  if (values.length === 0) return undefined
  const propertyId = propertyIdOfField(field)
  const matches =
    propertyId === null
      ? issueMatchesDimension(issue, field as FilterDimension, values as string[], context, today)
      : issueMatchesPropertyFilters(issue, { [propertyId]: values })
  return matches === undefined ? undefined : matches !== negated
}
