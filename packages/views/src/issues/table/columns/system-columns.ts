import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueSortField } from '@quorvel/core/issues/stores/view-state.ts'

interface SystemColumn {
  /** The default width in pixels. */
  width: number
  sortField?: IssueSortField
}

/** The built-in columns, in menu order. */
const SYSTEM_COLUMNS = {
  title: { width: 420, sortField: 'title' },
  identifier: { width: 92 },
  status: { width: 136, sortField: 'status' },
  priority: { width: 116, sortField: 'priority' },
  assignee: { width: 164 },
  labels: { width: 188 },
  project: { width: 160 },
  start_date: { width: 116, sortField: 'start_date' },
  due_date: { width: 116, sortField: 'due_date' },
  created_at: { width: 116, sortField: 'created_at' },
  updated_at: { width: 116, sortField: 'updated_at' },
  child_progress: { width: 108 },
  pull_requests: { width: 176 },
  creator: { width: 164 },
} as const satisfies Record<string, SystemColumn>

export type SystemColumnKey = keyof typeof SYSTEM_COLUMNS
export const TABLE_SYSTEM_COLUMNS = Object.keys(SYSTEM_COLUMNS) as SystemColumnKey[]

export const isSystemColumn = (key: string): key is SystemColumnKey => Object.hasOwn(SYSTEM_COLUMNS, key)
export const systemColumn = (key: string): SystemColumn | undefined =>
  isSystemColumn(key) ? SYSTEM_COLUMNS[key] : undefined

export const PROPERTY_COLUMN_WIDTH = 148

/**
 * Property types by which the table can't be sorted, because their values have no order or a property can have several.
 */
const unsortable = new Set(['multi_select', 'checkbox', 'actor', 'multi_actor', 'multi_text', 'multi_url'])

/** Returns the sort field of a column, or undefined if the table can't be sorted by it. */
export function sortFieldOf(key: string, propertyById: ReadonlyMap<string, Property>): IssueSortField | undefined {
  const propertyId = propertyIdFromViewKey(key)
  if (propertyId === null) return systemColumn(key)?.sortField
  const type = propertyById.get(propertyId)?.type
  return type === undefined || unsortable.has(type) ? undefined : `property:${propertyId}`
}
