import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ColumnMap, IssueMap } from '../grouping/board-group.ts'
import { computePosition, findColumn, getMoveAnchors, insertIdByPosition } from './columns.ts'
import type { MoveAnchors, MovePatch } from './move-updates.ts'

/** A board, a list or a grid of lanes as the drag finds it. It doesn't follow the cache until the drag and its move are over. */
export interface Arrangement {
  /** As it was when the drag began. */
  atRest: ColumnMap
  /** With what the drag has moved since. */
  columns: ColumnMap
  issues: IssueMap
}

export interface Drag {
  issueId: string
  /** The card or column under the pointer. Null outside of them all. */
  over: string | null
}

/** What a column, a section or a cell means for the cards in it. */
export interface DropColumn {
  /** Whether the issue has all that the column stands for. */
  matches: (issue: Issue) => boolean
  /** What entering it writes. */
  patch: (issue: Issue) => Omit<MovePatch, 'position'>
  /** The status that entering it gives. */
  status?: string
  /** The value of a custom property is written by a call of its own. */
  property?: PropertyWrite
}

export interface PropertyWrite {
  propertyId: string
  /** Null takes the value away. */
  optionId: string | null
}

/** What one view allows. */
export interface DropPolicy {
  /** Cards stand in the order that people gave them, and not in that of some field. */
  isManualOrder: boolean
  columnOf: (columnId: string) => DropColumn | undefined
  isArchived: (status: string) => boolean
  /** Some lanes are there to read only, and no issue goes into the lane that it heads. */
  isClosedTo?: (columnId: string, issueId: string) => boolean
  /** What the issue's workflow says to a status that it doesn't have yet. */
  workflowAnswer?: (issue: Issue, status: string) => 'allowed' | 'blocked' | 'handoff'
}

/** What follows from a drop. All but `stop` and `move` put the card back to where it came from. */
export type DropPlan =
  | { kind: 'reset' }
  /** The card lies where it lay, and nothing is sent. */
  | { kind: 'stop' }
  /** Says that a sorted view can't be ordered by hand. */
  | { kind: 'hint' }
  /** Says that the issue's workflow has no such status. */
  | { kind: 'blocked'; issue: Issue; status: string }
  /** Asks before the issue is handed to somebody else. */
  | { kind: 'handoff'; issue: Issue; status: string; patch: MovePatch; anchors: MoveAnchors }
  | { kind: 'move'; issue: Issue; columns: ColumnMap; patch: MovePatch; anchors: MoveAnchors; property?: PropertyWrite }

export function planDrop(arrangement: Arrangement, drag: Drag, policy: DropPolicy): DropPlan {
  const way = findWay(arrangement, drag, policy)
  if (!way) return { kind: 'reset' }
  const { issue, source, target, column } = way
  const answer = statusAnswer(issue, column, policy)
  if (answer === 'archived') return { kind: 'reset' }
  if (answer === 'blocked') return { kind: 'blocked', issue, status: column.status! }
  if (!policy.isManualOrder && column.matches(issue)) return { kind: drag.over === issue.id ? 'reset' : 'hint' }

  const columns = policy.isManualOrder
    ? placedByHand(arrangement.columns, drag, source, target)
    : placedByPosition(arrangement, issue, source, target)
  const ids = columns[target]!
  const anchors = getMoveAnchors(ids, issue.id)
  // Positions can't tell: a card that stays may lie off the middle of its neighbours, and two that change places may have the same.
  if (column.matches(issue) && isSamePlace(arrangement.atRest[target], issue.id, anchors)) return { kind: 'stop' }

  const position = policy.isManualOrder ? computePosition(ids, issue.id, arrangement.issues) : issue.position
  const patch = { ...column.patch(issue), position }
  if (answer === 'handoff') return { kind: 'handoff', issue, status: column.status!, patch, anchors }
  return { kind: 'move', issue, columns, patch, anchors, ...(column.property && { property: column.property }) }
}

/** The columns with the card where the pointer is. Null when it stays in its column, or may not enter the other one. */
export function previewDrag(arrangement: Arrangement, drag: Drag, policy: DropPolicy): ColumnMap | null {
  const way = policy.isManualOrder && findWay(arrangement, drag, policy)
  if (!way || way.source === way.target) return null
  const answer = statusAnswer(way.issue, way.column, policy)
  if (answer === 'archived' || answer === 'blocked') return null
  return placedByHand(arrangement.columns, drag, way.source, way.target)
}

/** Between which columns a card goes. Null where there is no way. */
function findWay({ columns, issues }: Arrangement, { issueId, over }: Drag, { columnOf, isClosedTo }: DropPolicy) {
  const columnIds = { has: (id: string) => columnOf(id) !== undefined }
  const source = findColumn(columns, issueId, columnIds)
  const target = over === null ? null : findColumn(columns, over, columnIds)
  const issue = issues.get(issueId)
  const column = target === null ? undefined : columnOf(target)
  if (!issue || source === null || target === null || !column) return null
  if (isClosedTo?.(source, issueId) || isClosedTo?.(target, issueId)) return null
  return { issue, source, target, column }
}

function statusAnswer(issue: Issue, { status }: DropColumn, { isArchived, workflowAnswer }: DropPolicy) {
  if (status === undefined || status === issue.status) return 'allowed'
  return isArchived(status) ? 'archived' : (workflowAnswer?.(issue, status) ?? 'allowed')
}

/** At the place of the card under the pointer, or at the end. */
function placedByHand(columns: ColumnMap, { issueId, over }: Drag, source: string, target: string): ColumnMap {
  if (over === issueId) return columns
  const at = (columns[target] ?? []).indexOf(over!)
  return moved(columns, issueId, source, target, (ids) => ids.toSpliced(at === -1 ? ids.length : at, 0, issueId))
}

/** In a sorted view a card keeps its position, and lands where that puts it. */
const placedByPosition = ({ columns, issues }: Arrangement, issue: Issue, source: string, target: string): ColumnMap =>
  moved(columns, issue.id, source, target, (ids) => insertIdByPosition(ids, issue.id, issue.position, issues))

function moved(
  columns: ColumnMap,
  issueId: string,
  source: string,
  target: string,
  insert: (ids: readonly string[]) => readonly string[],
): ColumnMap {
  const without = (id: string) => (columns[id] ?? []).filter((other) => other !== issueId)
  return { ...columns, [source]: without(source), [target]: insert(without(target)) }
}

function isSamePlace(ids: readonly string[] | undefined, issueId: string, anchors: MoveAnchors) {
  if (!ids?.includes(issueId)) return false
  const held = getMoveAnchors(ids, issueId)
  return held.before_id === anchors.before_id && held.after_id === anchors.after_id
}
