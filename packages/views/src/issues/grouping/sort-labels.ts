import type { SORT_FIELDS } from '@quorvel/core/issues/stores/view-state.ts'

/**
 * The keys of the texts that name the fields for sorting, in `display` of the namespace "issues". Custom properties have their own names.
 */
export const SORT_LABEL_KEY = {
  position: 'sort_manual',
  status: 'sort_status',
  priority: 'sort_priority',
  start_date: 'sort_start_date',
  due_date: 'sort_due_date',
  created_at: 'sort_created',
  updated_at: 'sort_updated',
  title: 'sort_title',
} as const satisfies Record<(typeof SORT_FIELDS)[number], string>
