import type { QueryKey } from '@tanstack/react-query'
import { mapSame } from '../../cache/map-same.ts'
import type { IssueTableRowsPage } from '../../types/issue-table.ts'
import type { Issue } from '../../types/issue.ts'
import {
  findIssueLocation,
  flattenIssueBuckets,
  patchIssueInBuckets,
  removeIssueFromBuckets,
  type BucketedIssueList,
} from './buckets.ts'

/** A long list in pages. Every page contains the total of the whole list. */
export interface FlatData {
  pages: { issues: Issue[]; total: number }[]
  pageParams?: unknown[]
}

export interface SidebarList {
  issues: Issue[]
  total: number
}

/** Describes how one kind of cache entry contains issues. Data in another format contains none. */
export interface EntryShape {
  kind: 'detail' | 'buckets' | 'flat' | 'rows' | 'sidebar' | 'children' | 'gantt'
  copies: (data: unknown) => readonly Issue[]
  /** Changes every copy of one issue. Returns the same data if nothing changes. */
  change: <T>(data: T, id: string, change: (copy: Issue) => Issue) => T
  /**
   * Removes an issue and decrements the total. Returns the same data if the issue isn't in it, and always for a detail
   * entry.
   */
  without: <T>(data: T, id: string) => T
}

type Change = (copy: Issue) => Issue

/** Creates a shape for one type of data, with a check of the data's type. */
const shapeOf = <T extends object>(
  kind: EntryShape['kind'],
  isShape: (data: Partial<T>) => boolean,
  copies: (data: T) => readonly Issue[],
  change: (data: T, id: string, change: Change) => T,
  without: (data: T, id: string) => T = (data) => data,
): EntryShape => {
  const hasShape = (data: unknown): data is T => typeof data === 'object' && data !== null && isShape(data)
  return {
    kind,
    copies: (data) => (hasShape(data) ? copies(data) : []),
    change: <D>(data: D, id: string, by: Change) => (hasShape(data) ? (change(data, id, by) as unknown as D) : data),
    without: <D>(data: D, id: string) => (hasShape(data) ? (without(data, id) as unknown as D) : data),
  }
}

const changeIn = (issues: readonly Issue[], id: string, change: Change) =>
  mapSame(issues, (copy) => (copy.id === id ? change(copy) : copy)) as Issue[]

const changeInList = <T extends { issues: Issue[] }>(list: T, id: string, change: Change): T => {
  const issues = changeIn(list.issues, id, change)
  return issues === list.issues ? list : { ...list, issues }
}

/** Removes items from a list. Returns the same list if no item is removed. */
const leaveOut = <T>(items: T[], isLeftOut: (item: T) => boolean): T[] =>
  items.some(isLeftOut) ? items.filter((item) => !isLeftOut(item)) : items

const listWithout = <T extends SidebarList>(list: T, id: string): T => {
  const issues = leaveOut(list.issues, (issue) => issue.id === id)
  return issues === list.issues ? list : { ...list, issues, total: Math.max(0, list.total - 1) }
}

const arrayOf = (kind: EntryShape['kind']) =>
  shapeOf<Issue[]>(
    kind,
    Array.isArray,
    (issues) => issues,
    changeIn,
    (issues, id) => leaveOut(issues, (issue) => issue.id === id),
  )

const detail = shapeOf<Issue>(
  'detail',
  ({ id }) => id !== undefined,
  (issue) => [issue],
  (issue, id, change) => (issue.id === id ? change(issue) : issue),
)

const buckets = shapeOf<BucketedIssueList>(
  'buckets',
  ({ byStatus }) => byStatus !== undefined,
  flattenIssueBuckets,
  (list, id, change) => {
    const held = findIssueLocation(list, id)?.issue
    const next = held && change(held)
    if (!next || next === held) return list
    // If the status doesn't change, the issue stays in its bucket, even if its category is unknown.
    const { status, status_category, ...others } = next
    const isMoved = status !== held.status || status_category !== held.status_category
    return patchIssueInBuckets(list, id, isMoved ? next : others)
  },
  removeIssueFromBuckets,
)

const flat = shapeOf<FlatData>(
  'flat',
  ({ pages }) => Array.isArray(pages),
  ({ pages }) => pages.flatMap(({ issues }) => issues),
  (data, id, change) => {
    const pages = mapSame(data.pages, (page) => changeInList(page, id, change))
    return pages === data.pages ? data : { ...data, pages: [...pages] }
  },
  (data, id) => {
    if (!data.pages.some(({ issues }) => issues.some((issue) => issue.id === id))) return data
    const pages = data.pages.map((page) => ({
      ...page,
      issues: leaveOut(page.issues, (issue) => issue.id === id),
      total: Math.max(0, page.total - 1),
    }))
    return { ...data, pages }
  },
)

const rows = shapeOf<IssueTableRowsPage>(
  'rows',
  (page) => Array.isArray(page.rows),
  (page) => page.rows.map(({ issue }) => issue),
  (page, id, change) => {
    const changed = mapSame(page.rows, (row) => {
      const issue = row.issue.id === id ? change(row.issue) : row.issue
      return issue === row.issue ? row : { ...row, issue }
    })
    return changed === page.rows ? page : { ...page, rows: [...changed] }
  },
  (page, id) => {
    const left = leaveOut(page.rows, ({ issue }) => issue.id === id)
    return left === page.rows ? page : { ...page, rows: left, total: Math.max(0, page.total - 1) }
  },
)

const sidebar = shapeOf<SidebarList>(
  'sidebar',
  ({ issues }) => Array.isArray(issues),
  ({ issues }) => issues,
  changeInList,
  listWithout,
)

const shapes: Record<string, EntryShape> = {
  detail,
  identifier: detail,
  list: buckets,
  my: buckets,
  flat,
  'table-query': rows,
  sidebar,
  children: arrayOf('children'),
  'project-gantt': arrayOf('gantt'),
}

/** Finds the shape for a cache key. Undefined for entries that contain no issues, or only counts. */
export const entryShape = ([, , family, scope]: QueryKey): EntryShape | undefined => {
  const isCounted = family === 'my' && scope === 'assignee-groups'
  return typeof family === 'string' && !isCounted && Object.hasOwn(shapes, family) ? shapes[family] : undefined
}
