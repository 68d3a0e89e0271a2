import { useMemo, useState } from 'react'
import { hasIssueInColumns, locateInColumns, type IssueColumns, type IssuePeekPosition } from './issue-columns.ts'

/**
 * Returns an issue's position in a view. After a change has moved the issue to another place, such as the group of its new
 * status, or out of the view, J and K continue from the place where it was.
 */
export function useIssuePosition(columns: IssueColumns | null, issueId: string | null): IssuePeekPosition | null {
  const [locate] = useState(createIssueLocator)
  return useMemo(() => locate(columns, issueId), [locate, columns, issueId])
}

export function createIssueLocator() {
  /** The view's last order in which the issue was still at its old place. */
  let last: { issueId: string | null; columns: IssueColumns } = { issueId: null, columns: [] }
  return (columns: IssueColumns | null, issueId: string | null): IssuePeekPosition | null => {
    const position = locateInColumns(columns, issueId)
    if (columns && issueId !== null && issueId === last.issueId) {
      const old = remainingNeighbours(issueId, last.columns, columns)
      if (!position || areAdjacent(columns, old))
        return { index: null, total: 0, leftId: null, rightId: null, ...position, ...old }
    }
    if (position) last = { issueId, columns: columns! }
    return position
  }
}

type Neighbours = Pick<IssuePeekPosition, 'prevId' | 'nextId'>

/** The issues around an issue in an old order, without those that the new order no longer has. */
function remainingNeighbours(issueId: string, old: IssueColumns, columns: IssueColumns): Neighbours {
  const column = old.find((ids) => ids.includes(issueId)) ?? []
  const at = column.indexOf(issueId)
  const isListed = (id: string) => hasIssueInColumns(columns, id)
  return { prevId: column.slice(0, at).findLast(isListed) ?? null, nextId: column.slice(at + 1).find(isListed) ?? null }
}

/**
 * Whether the issue's former neighbours are next to each other now. Then only the issue itself was moved. If the whole list
 * was sorted in another way, the neighbours are usually apart.
 */
function areAdjacent(columns: IssueColumns, { prevId, nextId }: Neighbours): boolean {
  if (prevId !== null) return locateInColumns(columns, prevId)?.nextId === nextId
  return nextId !== null && locateInColumns(columns, nextId)?.prevId === null
}
