import { useMemo, useState } from 'react'
import { hasIssueInColumns, locateInColumns, type IssueColumns, type IssuePeekPosition } from './issue-columns.ts'

/**
 * Returns an issue's position in a view. After the issue has left the view, for example because it no longer matches the
 * filter, J and K continue from the place where it was.
 */
export function useIssuePosition(columns: IssueColumns | null, issueId: string | null): IssuePeekPosition | null {
  const [locate] = useState(createIssueLocator)
  return useMemo(() => locate(columns, issueId), [locate, columns, issueId])
}

export function createIssueLocator() {
  let last: { issueId: string | null; columns: IssueColumns } = { issueId: null, columns: [] }
  return (columns: IssueColumns | null, issueId: string | null): IssuePeekPosition | null => {
    const position = locateInColumns(columns, issueId)
    if (position) last = { issueId, columns: columns! }
    if (position || !columns || issueId === null || issueId !== last.issueId) return position
    const column = last.columns.find((ids) => ids.includes(issueId))!
    const at = column.indexOf(issueId)
    const isListed = (id: string) => hasIssueInColumns(columns, id)
    return {
      index: null,
      total: column.length,
      prevId: column.slice(0, at).findLast(isListed) ?? null,
      nextId: column.slice(at + 1).find(isListed) ?? null,
      leftId: null,
      rightId: null,
    }
  }
}
