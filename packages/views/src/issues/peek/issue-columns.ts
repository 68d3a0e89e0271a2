/** The ids of a view's issues in display order, by column. */
export type IssueColumns = readonly (readonly string[])[]

/** The position of an issue within its column, and its neighbours. */
export interface IssuePeekPosition {
  /** Starts at 1. Null after the issue has left the view. */
  index: number | null
  total: number
  prevId: string | null
  nextId: string | null
  /** The issue at the same height in the next column to the left, or that column's last one. Empty columns are skipped. */
  leftId: string | null
  rightId: string | null
}

type Place = readonly [column: number, row: number]

const indexes = new WeakMap<IssueColumns, ReadonlyMap<string, Place>>()

/**
 * Returns the position of each issue. The result is cached for each order, because every step of the keyboard cursor needs it and a view
 * can have 50,000 issues.
 */
function placesIn(columns: IssueColumns): ReadonlyMap<string, Place> {
  const known = indexes.get(columns)
  if (known) return known
  const places = new Map<string, Place>()
  for (const [column, ids] of columns.entries())
    for (const [row, id] of ids.entries()) if (!places.has(id)) places.set(id, [column, row])
  indexes.set(columns, places)
  return places
}

/** The position of the issue that was last searched. */
let lastPlace: Place = [0, 0]

/**
 * Returns the position of an issue. First checks the last position and its neighbours, because the next search is usually for one of these.
 * So a list that loads more pages while an arrow key is held doesn't need a new index each time.
 */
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
