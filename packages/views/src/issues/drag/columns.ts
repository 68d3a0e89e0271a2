import type { ColumnMap, IssueMap } from '../grouping/board-group.ts'
import type { MoveAnchors } from './move-updates.ts'

/** The column that an id names, or whose cards hold it: a drag can end over a card or over the empty part of a column. */
export const findColumn = (columns: ColumnMap, id: string, columnIds: Pick<Set<string>, 'has'>): string | null =>
  columnIds.has(id) ? id : (Object.keys(columns).find((columnId) => columns[columnId]!.includes(id)) ?? null)

const before = (ids: readonly string[], id: string) => ids[ids.indexOf(id) - 1] ?? null
const after = (ids: readonly string[], id: string) => (ids.includes(id) ? (ids[ids.indexOf(id) + 1] ?? null) : null)

export const getMoveAnchors = (ids: readonly string[], id: string): MoveAnchors => ({
  before_id: before(ids, id),
  after_id: after(ids, id),
})

/** A place between the neighbours, for this page alone: the server finds its own. */
export function computePosition(ids: readonly string[], id: string, issues: IssueMap): number {
  if (!ids.includes(id)) return 0
  const positionOf = (issueId: string) => issues.get(issueId)?.position ?? 0
  const { before_id: above, after_id: below } = getMoveAnchors(ids, id)
  if (above !== null && below !== null) return (positionOf(above) + positionOf(below)) / 2
  if (above !== null) return positionOf(above) + 1
  return below === null ? positionOf(id) : positionOf(below) - 1
}

/** Where the cache puts an issue of this position too, so that a card stands still when the answer arrives. */
export function insertIdByPosition(ids: readonly string[], id: string, position: number, issues: IssueMap): string[] {
  const at = ids.findIndex((other) => (issues.get(other)?.position ?? -Infinity) > position)
  return ids.toSpliced(at === -1 ? ids.length : at, 0, id)
}
