import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ColumnMap } from '../../grouping/board-group.ts'
import type { DropColumn, DropPolicy } from '../../drag/plan-drop.ts'
import { cellId, parseCellId } from './lane-ids.ts'
import { NONE_LANE_ID, type SwimLane } from './swim-lane.ts'

/**
 * The cells of the lanes as columns of one arrangement, by their cell ids, so that cards move here as they do on a board. Most cells of
 * many lanes are empty: they have no list. The others keep the order of the issues. What heads a lane is no card beside it, unless it
 * has a parent of its own.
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
  // A cell's id is spelled once, and not for each of its issues.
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

/** Thousands of issues meet hundreds of lanes: each issue looks its lane up by its own value, and doesn't ask one after the other. */
function laneFinder(grouping: SwimlaneGrouping, lanes: readonly SwimLane[]): (issue: Issue) => SwimLane | undefined {
  const byRawId = new Map(lanes.map((lane) => [lane.rawId, lane]))
  const others = lanes.find(({ isOrphan }) => isOrphan)
  if (grouping === 'project') return ({ project_id: id }) => byRawId.get(id || NONE_LANE_ID)
  if (grouping === 'parent')
    return ({ parent_issue_id: id }) => (id ? (byRawId.get(id) ?? others) : byRawId.get(NONE_LANE_ID))
  return ({ assignee_type: type, assignee_id: id }) => byRawId.get(id ? `${type}:${id}` : NONE_LANE_ID)
}

/** What cells are for `planDrop`. */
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
        patch: (issue) => ({ ...lane.moveUpdates, ...(issue.status !== status && { status }) }),
      }
    },
    isClosedTo(id, issueId) {
      const lane = cellOf(id)?.lane
      // An issue is no part of itself.
      return lane !== undefined && (lane.isOrphan || lane.parentIssue?.id === issueId)
    },
  }
}

export type LanePages = ReadonlyMap<string, BranchPagination>

/** Where the rest of a cell comes from, when the server pages it. */
export const cellPage = ({ serverCellKeys }: SwimLane, status: string, pages: LanePages) =>
  pages.get(serverCellKeys?.get(status) ?? '')

/** How many issues a cell has. The server counts those that it pages; the others are all here. */
export function cellTotal(lane: SwimLane, status: string, cells: ColumnMap, pages: LanePages): number {
  if (lane.serverCellKeys?.has(status)) return cellPage(lane, status, pages)?.total ?? 0
  return cells[cellId(lane.key, status)]?.length ?? 0
}
