/** The issues of a view as it shows them: columns from left to right, ids from top to bottom. */
export type IssueColumns = readonly (readonly string[])[]

/** Where an issue stands among those that a view shows. */
export interface IssuePeekPosition {
  /** From 1. */
  index: number
  total: number
  prevId: string | null
  nextId: string | null
  /** In the next column that has issues, at the same height or at its end. */
  leftId: string | null
  rightId: string | null
}

type Place = readonly [column: number, row: number]

const indexes = new WeakMap<IssueColumns, ReadonlyMap<string, Place>>()

/** Made once for each order, when somebody first looks for an issue: each step of the keyboard asks, and a view may have 50,000 issues. */
function placesIn(columns: IssueColumns): ReadonlyMap<string, Place> {
  const known = indexes.get(columns)
  if (known) return known
  const places = new Map<string, Place>()
  for (const [column, ids] of columns.entries())
    for (const [row, id] of ids.entries()) if (!places.has(id)) places.set(id, [column, row])
  indexes.set(columns, places)
  return places
}

export function locateInColumns(
  columns: IssueColumns | null | undefined,
  issueId: string | null | undefined,
): IssuePeekPosition | null {
  if (!columns || !issueId) return null
  const place = placesIn(columns).get(issueId)
  if (!place) return null
  const [at, row] = place
  const column = columns[at]!
  const beside = (direction: 1 | -1): string | null => {
    let next = at + direction
    while (columns[next]?.length === 0) next += direction
    const nearest = columns[next]
    return nearest ? nearest[Math.min(row, nearest.length - 1)]! : null
  }
  return {
    index: row + 1,
    total: column.length,
    prevId: column[row - 1] ?? null,
    nextId: column[row + 1] ?? null,
    leftId: beside(-1),
    rightId: beside(1),
  }
}

export const hasIssueInColumns = (
  columns: IssueColumns | null | undefined,
  issueId: string | null | undefined,
): boolean => Boolean(issueId && columns && placesIn(columns).has(issueId))
