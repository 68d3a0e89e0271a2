import { toDateOnly } from '../../lib/dates.ts'
import { actorValue } from '../../issues/filters/actor-value.ts'
import { DUE_DATE_FILTERS, FILTER_NONE_VALUE } from '../../issues/filters/dimensions.ts'
import { dueDateMatches } from '../../issues/filters/due-dates.ts'
import type { ActorType } from '../../types/actor.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxReceivedAfter } from './archived-inbox-query.ts'
import {
  INBOX_DIMENSION_FIELD,
  type InboxDimension,
  type InboxFilters,
  type InboxListDimension,
  isInboxListDimension,
  ISSUE_DIMENSIONS,
  NOTIFICATION_DIMENSIONS,
} from './inbox-filters.ts'
import { inboxTypeGroup } from './notification-types.ts'

type Test = (item: InboxItem) => boolean
type InboxTests = ReadonlyMap<InboxDimension, Test>

const actorKey = (type: ActorType | null | undefined, id: string | null | undefined) =>
  type && id ? actorValue({ type, id }) : undefined

/** A notification's values in a filter dimension. Null if it has no issue or the server didn't send the field. */
export function dimensionValues(item: InboxItem, dimension: InboxListDimension, today: string): string[] | null {
  if (dimension === 'type') return [inboxTypeGroup(item.type)]
  if (dimension === 'actor') return [actorKey(item.actor_type, item.actor_id) ?? []].flat()
  if (!item.issue_id) return null
  switch (dimension) {
    case 'status':
      return item.issue_status ? [item.issue_status] : null
    case 'priority':
      return item.issue_priority ? [item.issue_priority] : null
    case 'project':
      return [item.issue_project_id ?? FILTER_NONE_VALUE]
    case 'assignee':
      return [actorKey(item.issue_assignee_type, item.issue_assignee_id) ?? FILTER_NONE_VALUE]
    case 'label':
      return item.issue_label_ids ?? []
    case 'dueDate':
      return DUE_DATE_FILTERS.filter((bucket) => dueDateMatches(item.issue_due_date, bucket, today))
  }
}

/**
 * Creates the test for one filter dimension. Undefined if it has no selected values. A notification without data for
 * the dimension never matches, not even with "is not".
 */
function dimensionTest(filters: InboxFilters, dimension: InboxListDimension, today: string): Test | undefined {
  const chosen: readonly string[] = filters[INBOX_DIMENSION_FIELD[dimension]]
  const negated = filters.negated.includes(dimension)
  if (chosen.length === 0) return undefined
  return (item) => {
    const values = dimensionValues(item, dimension, today)
    return values !== null && values.some((value) => chosen.includes(value)) !== negated
  }
}

/**
 * Compiles the filters into two groups of tests: for single notifications, of which any in a row may match, and for the
 * row's issue.
 */
export function compile(filters: InboxFilters, now: Date): { notification: InboxTests; issue: InboxTests } {
  const today = toDateOnly(now)
  const testsOf = (dimensions: readonly InboxDimension[]) =>
    new Map<InboxDimension, Test>(
      dimensions.filter(isInboxListDimension).flatMap((dimension) => {
        const test = dimensionTest(filters, dimension, today)
        return test ? [[dimension, test]] : []
      }),
    )
  const notification = testsOf(NOTIFICATION_DIMENSIONS)
  if (filters.received) {
    const start = inboxReceivedAfter(filters.received, now).getTime()
    notification.set('received', ({ created_at }) => Date.parse(created_at) >= start)
  }
  return { notification, issue: testsOf(ISSUE_DIMENSIONS) }
}

export const passes = (tests: InboxTests, item: InboxItem, except?: InboxDimension): boolean =>
  [...tests].every(([dimension, test]) => dimension === except || test(item))

export function agentMatches(
  { agent }: InboxFilters,
  { issue_id }: InboxItem,
  activeIssueIds: ReadonlySet<string>,
): boolean {
  if (!agent) return true
  return issue_id !== null && activeIssueIds.has(issue_id) === (agent === 'running')
}
