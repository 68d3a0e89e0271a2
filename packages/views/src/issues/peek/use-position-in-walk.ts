import { useState } from 'react'
import { positionInWalk, type IssueColumns, type IssuePeekPosition, type IssuePlace } from './issue-columns.ts'

/** Returns an issue's position for the next step with J or K, see `positionInWalk`. */
export function usePositionInWalk(columns: IssueColumns | null, issueId: string | null): IssuePeekPosition | null {
  const [last, setLast] = useState<IssuePlace & { columns: IssueColumns | null }>({
    columns: null,
    issueId: null,
    position: null,
  })
  if (last.columns === columns && last.issueId === issueId) return last.position
  const position = positionInWalk(columns, issueId, last)
  setLast({ columns, issueId, position })
  return position
}
