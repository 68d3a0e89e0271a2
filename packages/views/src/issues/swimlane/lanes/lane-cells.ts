import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { REMOVE_PARENT } from '@quorvel/core/issues/mutations/update-issue.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ColumnMap } from '../../grouping/board-group.ts'
import type { DropColumn, DropPolicy } from '../../drag/plan-drop.ts'
import { cellId, parseCellId } from './lane-ids.ts'
import { NONE_LANE_ID, type SwimLane } from './swim-lane.ts'

/**
 * Returns the issue ids of each cell, by cell id. Cells have the same format as the columns of a board, so that both
 * share the code for dragging. Empty cells are left out. In a grouping by parent, an issue that is the parent of a lane
 * gets no card of its own, unless it has a parent itself.
 */
export function arrangeLanes(
  grouping: SwimlaneGrouping,
  lanes: readonly SwimLane[],
  statuses: readonly string[],
  issues: readonly Issue[],
): ColumnMap {
  const cells: Record<string, string[]> = {}
  const visible = new Set(statuses)
  const heads = new Set(lanes.map(({ parentIssue }) => parentIssue?.id))
  const laneOf = laneFinder(grouping, lanes)
  // Stores the lists by lane and status first, so that each cell id is created only once and not for every issue.
  const lists = new Map(lanes.map((lane) => [lane, new Map<string, string[]>()]))
  for (const issue of issues) {
    const { id, status } = issue
    const lane = laneOf(issue)
    if (!lane || !visible.has(status) || (lane.rawId === NONE_LANE_ID && heads.has(id))) continue
    const ofLane = lists.get(lane)!
    if (!ofLane.has(status)) ofLane.set(status, (cells[cellId(lane.key, status)] = []))
    ofLane.get(status)!.push(id)
  }
  return cells
}

/**
 * Returns a function that finds the lane of an issue. Uses a map, because there can be thousands of issues and hundreds
 * of lanes.
 */
function laneFinder(grouping: SwimlaneGrouping, lanes: readonly SwimLane[]): (issue: Issue) => SwimLane | undefined {
  const byRawId = new Map(lanes.map((lane) => [lane.rawId, lane]))
  const others = lanes.find(({ isOrphan }) => isOrphan)
  if (grouping === 'project') return ({ project_id: id }) => byRawId.get(id || NONE_LANE_ID)
  if (grouping === 'parent')
    return ({ parent_issue_id: id }) => (id ? (byRawId.get(id) ?? others) : byRawId.get(NONE_LANE_ID))
  return ({ assignee_type: type, assignee_id: id }) => byRawId.get(id ? `${type}:${id}` : NONE_LANE_ID)
}

/** Returns the rules by which `planDrop` decides where an issue can be dropped, and what that changes. */
export function laneDropRules(lanes: readonly SwimLane[]): Required<Pick<DropPolicy, 'columnOf' | 'isClosedTo'>> {
  const byKey = new Map(lanes.map((lane) => [lane.key, lane]))
  const cellOf = (id: string) => {
    const cell = parseCellId(id)
    const lane = cell && byKey.get(cell.laneKey)
    return lane ? { lane, status: cell.status } : undefined
  }
  return {
    columnOf(id): DropColumn | undefined {
      const cell = cellOf(id)
      if (!cell) return undefined
      const { lane, status } = cell
      return {
        status,
        matches: (issue) => issue.status === status && lane.matches(issue),
        patch: (issue) => ({
          ...lane.moveUpdates,
          ...(issue.parent_issue_id && lane.moveUpdates.parent_issue_id === null && REMOVE_PARENT),
          ...(issue.status !== status && { status }),
        }),
      }
    },
    isClosedTo(id, issueId) {
      const lane = cellOf(id)?.lane
      // An issue can't become its own parent.
      return lane !== undefined && (lane.isOrphan || lane.parentIssue?.id === issueId)
    },
  }
}

export type LanePages = ReadonlyMap<string, BranchPagination>

/** Returns the pagination of a cell. Undefined if the server doesn't load the cell in pages. */
export const cellPage = ({ serverCellKeys }: SwimLane, status: string, pages: LanePages) =>
  pages.get(serverCellKeys?.get(status) ?? '')

/** Returns the number of issues in a cell. For cells that are loaded in pages, this is the server's count. */
export function cellTotal(lane: SwimLane, status: string, cells: ColumnMap, pages: LanePages): number {
  if (lane.serverCellKeys?.has(status)) return cellPage(lane, status, pages)?.total ?? 0
  return cells[cellId(lane.key, status)]?.length ?? 0
}
