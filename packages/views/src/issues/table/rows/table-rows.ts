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
  /** 0 at the top. */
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
/** One row as it is drawn. */
export type IssueTableRowItem = IssueRowItem | GroupRowItem | LoadMoreRowItem | SkeletonRowItem

const SKELETON_ROW_COUNT = 12
const skeletons = Array.from({ length: SKELETON_ROW_COUNT }, (_, index): SkeletonRowItem => ({
  kind: 'skeleton',
  key: `skeleton:${index}`,
}))

interface TableRowsInput {
  branches: TableBranches
  /** By the key of the server's group. */
  groups: ReadonlyMap<string, BoardGroup>
  hierarchy: boolean
  collapsedGroups: ReadonlySet<string>
  collapsedParents: ReadonlySet<string>
}

export interface TableRows {
  rows: readonly IssueTableRowItem[]
  /** Those on the rows, and their ids. */
  issues: readonly Issue[]
  ids: readonly string[]
}

/** An issue can turn up in two branches, and parents in a ring. It has one seat, which is taken where it is met first. */
interface Seat {
  /** Counts the joins. */
  takenIn: number
  row: IssueRowItem
}

/**
 * Answers the function that joins what has been read of each branch into the one list that a table shows. Each branch knows the seats of
 * its issues, so that only those of a new page are looked up. A row of which nothing is different stays the same object, and is not
 * drawn again.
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
      // What a row loads follows from its key.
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

const issueRow = (issue: Issue, depth: number, hasChildren: boolean, collapsed: boolean): IssueRowItem => ({
  kind: 'issue',
  key: issue.id,
  issue,
  depth,
  hasChildren,
  collapsed,
})
