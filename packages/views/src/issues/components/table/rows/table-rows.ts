import type { Issue } from '@quorvel/core/types/issue.ts'
import type { BoardGroup } from '../../../utils/groups/board-group.ts'
import { PAGINATED_THRESHOLD } from '../../paging/list-load-more-footer.tsx'
import { serverBranchKey } from '../branches/server-branches.ts'
import type { TableBranches } from '../branches/use-table-branches.ts'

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
export interface LoadMoreRowItem {
  kind: 'load_more'
  key: string
  state: 'loading' | 'has_more' | 'error' | 'end'
  depth: number
  total: number
  /** Reads more, or tries again. */
  onLoad?: () => void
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

/** An issue of which nothing is different keeps its row, and that row is not drawn again. */
const made = new WeakMap<Issue, IssueRowItem>()
function issueRow(issue: Issue, depth: number, hasChildren: boolean, collapsed: boolean): IssueRowItem {
  const held = made.get(issue)
  if (held?.depth === depth && held.hasChildren === hasChildren && held.collapsed === collapsed) return held
  const row: IssueRowItem = { kind: 'issue', key: issue.id, issue, depth, hasChildren, collapsed }
  made.set(issue, row)
  return row
}

interface TableRowsInput {
  branches: TableBranches
  /** By the key of the server's group. */
  groups: ReadonlyMap<string, BoardGroup>
  hierarchy: boolean
  collapsedGroups: ReadonlySet<string>
  collapsedParents: ReadonlySet<string>
}

/** Joins what has been read of each branch into the one list that the table shows. */
export function buildTableRows({
  branches: read,
  groups,
  hierarchy,
  collapsedGroups,
  collapsedParents,
}: TableRowsInput): IssueTableRowItem[] {
  const rows: IssueTableRowItem[] = []
  // An issue can turn up in two branches, and parents in a ring: each stands where it is met first.
  const seen = new Set<string>()
  let [hasIssues, isLoading] = [false, false]
  const addLoadRow = (row: Omit<LoadMoreRowItem, 'kind'>) => {
    isLoading ||= row.state === 'loading'
    rows.push({ kind: 'load_more', ...row })
  }

  const addBranch = (groupKey: string | null, parentId: string | null, depth: number) => {
    const key = serverBranchKey(groupKey, parentId)
    const branch = read.branches.get(key)
    if (!branch) {
      if (read.isRegistered(key)) addLoadRow({ key: `loading:${key}`, state: 'loading', depth, total: 0 })
      else {
        const onLoad = () => read.activateServerBranch(groupKey, parentId)
        addLoadRow({ key: `activate:${key}`, state: 'has_more', depth, total: 0, onLoad })
      }
      return
    }
    const { rows: issues, parents, total, nextCursor } = branch
    if (issues.length === 0 && branch.isLoading) addLoadRow({ key: `loading:${key}`, state: 'loading', depth, total })
    for (const issue of issues) {
      if (seen.has(issue.id)) continue
      seen.add(issue.id)
      hasIssues = true
      const hasChildren = hierarchy && parents.has(issue.id)
      const collapsed = hasChildren && collapsedParents.has(issue.id)
      rows.push(issueRow(issue, depth, hasChildren, collapsed))
      if (hasChildren && !collapsed) addBranch(groupKey, issue.id, depth + 1)
    }
    if (branch.isError)
      addLoadRow({ key: `retry:${key}`, state: 'error', depth, total, onLoad: () => read.retryServerBranch(key) })
    else if (nextCursor !== null) {
      // With its cursor in the key each page has a new row at its end, which loads the next one if it is seen at once.
      const state = branch.isLoading ? 'loading' : 'has_more'
      const onLoad = () => read.loadNextServerBranchPage(key)
      addLoadRow({ key: `more:${key}:${nextCursor}`, state, depth, total, onLoad })
    } else if (total > PAGINATED_THRESHOLD && issues.length >= total)
      addLoadRow({ key: `end:${key}`, state: 'end', depth, total })
  }

  if (read.usesServerGrouping) {
    for (const { key, count } of read.serverGroups) {
      const group = groups.get(key)
      if (!group) continue
      const collapsed = collapsedGroups.has(key)
      rows.push({ kind: 'group', key, group, count, collapsed })
      if (!collapsed) addBranch(key, null, 0)
    }
    const shared = { depth: 0, total: 0 }
    if (read.isLoadingGroups) addLoadRow({ key: 'loading:groups', state: 'loading', ...shared })
    else if (read.hasGroupError)
      addLoadRow({ key: 'retry:groups', state: 'error', ...shared, onLoad: read.refetchServerGroups })
    else if (read.hasMoreGroups) {
      const state = read.isLoadingMoreGroups ? 'loading' : 'has_more'
      addLoadRow({ key: 'more:groups', state, ...shared, onLoad: read.fetchNextServerGroupPage })
    }
  } else addBranch(null, null, 0)
  return !hasIssues && isLoading ? skeletons : rows
}
