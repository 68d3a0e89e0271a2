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

/** Where the issue stood that was asked for last. */
let lastPlace: Place = [0, 0]

/** Mostly that issue is asked for again, or its neighbour. So an order that grows under a held key needs no new index for each page. */
function placeOf(columns: IssueColumns, issueId: string): Place | undefined {
  const [column, last] = lastPlace
  const row = [last, last + 1, last - 1].find((near) => columns[column]?.[near] === issueId)
  const place = row === undefined ? placesIn(columns).get(issueId) : ([column, row] as const)
  if (place) lastPlace = place
  return place
}

export function locateInColumns(
  columns: IssueColumns | null | undefined,
  issueId: string | null | undefined,
): IssuePeekPosition | null {
  if (!columns || !issueId) return null
  const place = placeOf(columns, issueId)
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
): boolean => Boolean(issueId && columns && placeOf(columns, issueId))
