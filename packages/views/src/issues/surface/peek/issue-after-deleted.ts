import { hasIssueInColumns, locateInColumns, type IssueColumns } from '../../peek/issue-columns.ts'

/** What stood beside an issue when it was last seen: the next one, then the one before. */
export interface LastNeighbours {
  issueId: string
  ids: readonly (string | null)[]
}

/** The issue to go on with. The deleted one may have left the view already, so what stood beside it counts as well. */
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
