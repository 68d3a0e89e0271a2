import { hasIssueInColumns, locateInColumns, type IssueColumns } from './issue-columns.ts'

/** The neighbours of an issue when it was last in the view: first the next one, then the previous one. */
export interface LastNeighbours {
  issueId: string
  ids: readonly (string | null)[]
}

/**
 * Returns the issue to show after the peeked one was deleted. The deleted issue may have left the view already, so its
 * last known neighbours are candidates too.
 */
export function issueAfterDeleted(
  deletedId: string,
  columns: IssueColumns | null,
  last: LastNeighbours | null,
): string | null {
  const position = locateInColumns(columns, deletedId)
  const before = last?.issueId === deletedId ? last.ids : []
  const candidates = [position?.nextId, position?.prevId, ...before]
  return candidates.find((id) => id !== deletedId && hasIssueInColumns(columns, id)) ?? null
}
