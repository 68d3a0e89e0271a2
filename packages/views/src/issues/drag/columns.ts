import type { ColumnMap, IssueMap } from '../grouping/board-group.ts'
import type { MoveAnchors } from './move-updates.ts'

/**
 * Finds the column with this id, or the one that contains the card with it. A drag can end over a card or over an
 * empty area of a column.
 */
export const findColumn = (columns: ColumnMap, id: string, columnIds: Pick<Set<string>, 'has'>): string | null =>
  columnIds.has(id) ? id : (Object.keys(columns).find((columnId) => columns[columnId]!.includes(id)) ?? null)

const before = (ids: readonly string[], id: string) => ids[ids.indexOf(id) - 1] ?? null
const after = (ids: readonly string[], id: string) => (ids.includes(id) ? (ids[ids.indexOf(id) + 1] ?? null) : null)

export const getMoveAnchors = (ids: readonly string[], id: string): MoveAnchors => ({
  before_id: before(ids, id),
  after_id: after(ids, id),
})

/** Returns a position between the neighbours. Only this client uses it, because the server calculates its own. */
export function computePosition(ids: readonly string[], id: string, issues: IssueMap): number {
  if (!ids.includes(id)) return 0
  const positionOf = (issueId: string) => issues.get(issueId)?.position ?? 0
  const { before_id: above, after_id: below } = getMoveAnchors(ids, id)
  if (above !== null && below !== null) return (positionOf(above) + positionOf(below)) / 2
  if (above !== null) return positionOf(above) + 1
  return below === null ? positionOf(id) : positionOf(below) - 1
}

/**
 * Inserts an issue according to its position. The cache uses the same rule, so that the card doesn't jump when the
 * response arrives.
 */
export function insertIdByPosition(ids: readonly string[], id: string, position: number, issues: IssueMap): string[] {
  const at = ids.findIndex((other) => (issues.get(other)?.position ?? -Infinity) > position)
  return ids.toSpliced(at === -1 ? ids.length : at, 0, id)
}
