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

export function locateInColumns(
  columns: IssueColumns | null | undefined,
  issueId: string | null | undefined,
): IssuePeekPosition | null {
  if (!columns || !issueId) return null
  const at = columns.findIndex((column) => column.includes(issueId))
  const column = columns[at]
  if (!column) return null
  const place = column.indexOf(issueId)
  const beside = (others: IssueColumns): string | null => {
    const nearest = others.find(({ length }) => length > 0)
    return nearest?.[Math.min(place, nearest.length - 1)] ?? null
  }
  return {
    index: place + 1,
    total: column.length,
    prevId: column[place - 1] ?? null,
    nextId: column[place + 1] ?? null,
    leftId: beside(columns.slice(0, at).toReversed()),
    rightId: beside(columns.slice(at + 1)),
  }
}

export const hasIssueInColumns = (
  columns: IssueColumns | null | undefined,
  issueId: string | null | undefined,
): boolean => Boolean(issueId && columns?.some((column) => column.includes(issueId)))
