import type { IssueSortField, SortDirection } from '@quorvel/core/issues/stores/view-state.ts'

const newestFirst = { asc: 'oldest_first', desc: 'newest_first' } as const
const latestFirst = { asc: 'earliest_first', desc: 'latest_first' } as const

const labelKeys = {
  created_at: newestFirst,
  updated_at: newestFirst,
  start_date: latestFirst,
  due_date: latestFirst,
  priority: { asc: 'highest_priority_first', desc: 'lowest_priority_first' },
  status: { asc: 'workflow_order', desc: 'reverse_workflow_order' },
  title: { asc: 'alphabetical_order', desc: 'reverse_alphabetical_order' },
} as const
const ofProperty = { asc: 'ascending_title', desc: 'descending_title' } as const

type LabelKeys = (typeof labelKeys)[keyof typeof labelKeys] | typeof ofProperty

/**
 * Returns the key of the text that describes a sort direction. The text depends on the field. It is in `display` of the namespace "issues".
 */
export const sortDirectionLabelKey = (field: IssueSortField, direction: SortDirection): LabelKeys[SortDirection] =>
  (labelKeys[field as keyof typeof labelKeys] ?? ofProperty)[direction]
