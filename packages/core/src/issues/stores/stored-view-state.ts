import { isRecord, recordOf } from '../../lib/is-record.ts'
import { FILTER_FIELDS, type IssueFilterFields, readFilterFields, readTexts } from '../filters/filter-fields.ts'
import { foldPropertyFiltersIntoTree } from '../filters/convert-filters.ts'
import { propertyIdOfField } from '../filters/filter-tree.ts'
import { normalizeSort } from './sort.ts'
import {
  GANTT_ZOOMS,
  type IssueViewState,
  SORT_FIELDS,
  SWIMLANE_GROUPINGS,
  type TableColumn,
  VIEW_MODES,
} from './view-state.ts'

/** Reads one stored field. Returns the current value if it is invalid. */
type Reader<T> = (stored: unknown, current: T) => T

const oneOf =
  <T extends string>(known: readonly T[]): Reader<T> =>
  (stored, current) =>
    known.find((value) => value === stored) ?? current

/** Creates a reader that accepts a known value or the field of a custom property. */
const oneOfOrProperty =
  <T extends string>(known: readonly string[]): Reader<T> =>
  (stored, current) =>
    known.includes(stored as string) || propertyIdOfField(stored) !== null ? (stored as T) : current

const flag: Reader<boolean> = (stored, current) => (typeof stored === 'boolean' ? stored : current)
const text: Reader<string> = (stored, current) => (typeof stored === 'string' ? stored : current)
const texts: Reader<string[]> = (stored, current) => readTexts(stored) ?? current

/** Keys that are missing in the stored map keep their default. */
const mapOf =
  <K extends string, T>(isValue: (value: unknown) => value is T): Reader<Record<K, T>> =>
  (stored, current) => ({
    ...current,
    ...Object.fromEntries(Object.entries(recordOf(stored)).filter(([, value]) => isValue(value))),
  })

const isFlag = (value: unknown) => typeof value === 'boolean'
const isDirection = (value: unknown) => value === 'asc' || value === 'desc'
const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string')

type DisplayFields = Omit<IssueViewState, keyof IssueFilterFields | 'dateFilter' | 'tableSearch'>

const savedViewStart: Reader<IssueViewState['startedFrom']> = (stored, current) => {
  const { revision, definition } = recordOf(stored)
  return typeof revision === 'number' && typeof definition === 'string' ? { revision, definition } : current
}

const readers: { [K in keyof DisplayFields]: Reader<IssueViewState[K]> } = {
  startedFrom: savedViewStart,
  viewMode: oneOf(VIEW_MODES),
  grouping: oneOfOrProperty(['status', 'assignee', 'project']),
  sortBy: oneOfOrProperty(SORT_FIELDS),
  sortDirection: oneOf(['asc', 'desc']),
  sortDirections: mapOf(isDirection),
  cardProperties: mapOf(isFlag),
  cardPropertyIds: texts,
  showSubIssues: flag,
  listCollapsedStatuses: texts,
  hiddenStatuses: texts,
  ganttZoom: oneOf(GANTT_ZOOMS),
  ganttShowCompleted: flag,
  swimlaneGrouping: oneOf(SWIMLANE_GROUPINGS),
  swimlaneOrders: mapOf(isTexts),
  collapsedSwimlanes: mapOf(isTexts),
  tableColumns: readTableColumns,
  tableGrouping: oneOfOrProperty(['none', 'status', 'assignee', 'project']),
  tableCollapsedGroups: texts,
  tableCollapsedParents: texts,
  tableHierarchy: flag,
  tableCalculation: text,
}

/** Removes duplicate columns: the first position and the last width are kept. The title is always first. */
function readTableColumns(stored: unknown, current: TableColumn[]): TableColumn[] {
  const columns = Array.isArray(stored)
    ? stored.flatMap((column: unknown) => {
        if (!isRecord(column) || typeof column['key'] !== 'string') return []
        const { key, width } = column
        return { key, ...(typeof width === 'number' && Number.isFinite(width) && { width }) }
      })
    : current
  const title = columns.find(({ key }) => key === 'title') ?? current[0] ?? { key: 'title' }
  const byKey = new Map(columns.map((column) => [column.key, column]))
  byKey.delete('title')
  return [title, ...byKey.values()]
}

const KEPT_FIELDS = [...FILTER_FIELDS, ...(Object.keys(readers) as (keyof DisplayFields)[])]

/**
 * The stored part of a page's view settings. The date range and the table's search aren't stored, because they would hide
 * new issues later.
 */
export const persistedViewState = (state: IssueViewState): Partial<IssueViewState> =>
  Object.fromEntries(KEPT_FIELDS.map((field) => [field, state[field]]))

/** Merges stored view settings of any version into the current ones. */
export function mergeViewStatePersisted<State extends IssueViewState>(persisted: unknown, current: State): State {
  const stored = withStatusKeys(recordOf(persisted))
  const display = Object.entries(readers).flatMap(([field, read]) =>
    stored[field] === undefined
      ? []
      : [[field, (read as Reader<unknown>)(stored[field], current[field as keyof State])]],
  )
  const merged: State = { ...current, ...readFilterFields(stored, current), ...Object.fromEntries(display) }
  return { ...merged, ...withFoldedProperties(merged), ...normalizeSort(merged.sortBy, merged.sortDirection) }
}

/** Merges property filters into the rule tree. Both apply, but in advanced mode only the tree is visible. */
function withFoldedProperties({ advancedFilter, propertyFilters }: IssueViewState): Partial<IssueViewState> {
  const folded = advancedFilter && foldPropertyFiltersIntoTree(advancedFilter, propertyFilters)
  return folded ? { advancedFilter: folded, propertyFilters: {} } : {}
}

const STATUSES_OF_CATEGORY: Record<string, string[]> = {
  unstarted: ['backlog', 'todo'],
  started: ['in_progress', 'in_review', 'blocked'],
  completed: ['done'],
  closed: ['cancelled'],
  canceled: ['cancelled'],
}

/** Older versions hid columns and collapsed sections by category. Their data has no `hiddenStatuses`. */
function withStatusKeys(stored: Record<string, unknown>): Record<string, unknown> {
  if (stored['hiddenStatuses'] !== undefined) return stored
  const keysOf = (categories: unknown) =>
    readTexts(categories)?.flatMap((key) =>
      Object.hasOwn(STATUSES_OF_CATEGORY, key) ? STATUSES_OF_CATEGORY[key]! : key,
    )
  return {
    ...stored,
    hiddenStatuses: keysOf(stored['hiddenStatusCategories']),
    listCollapsedStatuses: keysOf(stored['listCollapsedStatuses']),
  }
}
