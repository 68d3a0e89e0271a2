import type { Issue } from '@quorvel/core/types/issue.ts'
import { shallow } from 'zustand/shallow'
import { mapGrowing } from '../../../windowing/common-start.ts'
import type { BoardGroup } from '../../grouping/board-group.ts'
import { serverBranchKey } from '../branches/server-branches.ts'
import type { TableBranches } from '../branches/use-table-branches.ts'
import { rowAfterBranch, rowAfterGroups, rowInPlaceOf, type LoadMoreRowItem } from './load-rows.ts'

export interface IssueRowItem {
  kind: 'issue'
  key: string
  issue: Issue
  /** The nesting depth of the issue. 0 at the top level. */
  depth: number
  hasChildren: boolean
  collapsed: boolean
}
export interface GroupRowItem {
  kind: 'group'
  key: string
  group: BoardGroup
  count: number
  collapsed: boolean
}
export interface SkeletonRowItem {
  kind: 'skeleton'
  key: string
}
/** A row as it is rendered. */
export type IssueTableRowItem = IssueRowItem | GroupRowItem | LoadMoreRowItem | SkeletonRowItem

const SKELETON_ROW_COUNT = 12
const skeletons = Array.from({ length: SKELETON_ROW_COUNT }, (_, index): SkeletonRowItem => ({
  kind: 'skeleton',
  key: `skeleton:${index}`,
}))

interface TableRowsInput {
  branches: TableBranches
  /** The groups of the table, by the server's key. */
  groups: ReadonlyMap<string, BoardGroup>
  hierarchy: boolean
  collapsedGroups: ReadonlySet<string>
  collapsedParents: ReadonlySet<string>
}

export interface TableRows {
  rows: readonly IssueTableRowItem[]
  /** The issues in the rows, and their ids. */
  issues: readonly Issue[]
  ids: readonly string[]
}

/**
 * The state of an issue across calls. An issue can be in two branches, and parents can form a cycle. It gets only
 * one row, at its first occurrence.
 */
interface Seat {
  /** The number of the last call in which the issue got a row. */
  takenIn: number
  row: IssueRowItem
}

/**
 * Returns a function that merges the loaded branches into the single list of a table. It caches the issues of each
 * branch, so that only those of new pages are processed. Rows without changes keep their identity and don't re-render.
 */
export function createRowJoiner(): (input: TableRowsInput) => TableRows {
  const seats = new Map<string, Seat>()
  const seatsOfBranches = new Map<string, (issues: readonly Issue[]) => Seat[]>()
  let otherRows = new Map<string, GroupRowItem | LoadMoreRowItem>()
  let join = 0

  const seatOf = (issue: Issue): Seat => {
    const seat = seats.get(issue.id) ?? { takenIn: 0, row: issueRow(issue, 0, false, false) }
    seats.set(issue.id, seat)
    return seat
  }
  const seatsIn = (branchKey: string, issues: readonly Issue[]): Seat[] => {
    const seatsOf = seatsOfBranches.get(branchKey) ?? mapGrowing(seatOf)
    seatsOfBranches.set(branchKey, seatsOf)
    return seatsOf(issues)
  }

  return ({ branches: read, groups, hierarchy, collapsedGroups, collapsedParents }) => {
    const [rows, issues, ids]: [IssueTableRowItem[], Issue[], string[]] = [[], [], []]
    const before = otherRows
    otherRows = new Map()
    join += 1
    let isLoading = false

    const addOtherRow = (next: GroupRowItem | LoadMoreRowItem | null) => {
      if (!next) return
      const held = before.get(next.key)
      // `onLoad` depends only on the key, so it is not compared.
      const row = held && shallow({ ...held, onLoad: null }, { ...next, onLoad: null }) ? held : next
      isLoading ||= row.kind === 'load_more' && row.state === 'loading'
      otherRows.set(row.key, row)
      rows.push(row)
    }

    const addBranch = (groupKey: string | null, parentId: string | null, depth: number) => {
      const key = serverBranchKey(groupKey, parentId)
      const branch = read.branches.get(key)
      const place = { key, groupKey, parentId, depth }
      if (!branch) {
        addOtherRow(rowInPlaceOf(place, read.isRegistered(key), read.actions))
        return
      }
      if (branch.rows.length === 0 && branch.isLoading) addOtherRow(rowInPlaceOf(place, true, read.actions))
      const own = seatsIn(key, branch.rows)
      for (let index = 0; index < own.length; index += 1) {
        const seat = own[index]!
        if (seat.takenIn === join) continue
        seat.takenIn = join
        const { row } = seat
        const issue = branch.rows[index]!
        const hasChildren = hierarchy && branch.parents.has(row.key)
        const collapsed = hasChildren && collapsedParents.has(row.key)
        if (
          row.issue !== issue ||
          row.depth !== depth ||
          row.hasChildren !== hasChildren ||
          row.collapsed !== collapsed
        )
          seat.row = issueRow(issue, depth, hasChildren, collapsed)
        rows.push(seat.row)
        issues.push(issue)
        ids.push(row.key)
        if (hasChildren && !collapsed) addBranch(groupKey, row.key, depth + 1)
      }
      addOtherRow(rowAfterBranch(place, branch, read.actions))
    }

    if (read.usesServerGrouping) {
      for (const { key, count } of read.serverGroups) {
        const group = groups.get(key)
        if (!group) continue
        const collapsed = collapsedGroups.has(key)
        addOtherRow({ kind: 'group', key, group, count, collapsed })
        if (!collapsed) addBranch(key, null, 0)
      }
      addOtherRow(rowAfterGroups(read))
    } else addBranch(null, null, 0)
    return { rows: issues.length === 0 && isLoading ? skeletons : rows, issues, ids }
  }
}

/** Returns a function that, while the rows are held, updates their values but adds, removes and moves none. */
export function createRowHolder() {
  let held: TableRows = { rows: [], issues: [], ids: [] }
  return (next: TableRows, areRowsHeld: boolean): TableRows => {
    if (!areRowsHeld) return (held = next)
    const latest = new Map(next.rows.map((row) => [row.key, row]))
    const issues = new Map(next.issues.map((issue) => [issue.id, issue]))
    const rows = held.rows.map((row) => {
      const same = latest.get(row.key)
      if (same) return same
      if (row.kind === 'issue') return { ...row, issue: issues.get(row.key) ?? row.issue }
      // The rows of a page that has loaded meanwhile can only be added afterwards.
      return row.kind === 'load_more' ? { ...row, state: 'loading' as const } : row
    })
    return { ...held, rows, issues: rows.flatMap((row) => (row.kind === 'issue' ? row.issue : [])) }
  }
}

const issueRow = (issue: Issue, depth: number, hasChildren: boolean, collapsed: boolean): IssueRowItem => ({
  kind: 'issue',
  key: issue.id,
  issue,
  depth,
  hasChildren,
  collapsed,
})
