import { useEffect } from 'react'
import type { IssueColumns } from './issue-columns.ts'
import { useIssuePeekActions, type RevealIssue } from './peek-contexts.ts'

/** Tells the side peek and the keyboard cursor in which order a view shows its issues. Both arguments must be stable. */
export function usePublishedColumns(columns: IssueColumns, reveal?: RevealIssue): void {
  const peek = useIssuePeekActions()
  useEffect(() => peek?.publishColumns(columns, reveal), [peek, columns, reveal])
  useEffect(() => () => peek?.publishColumns(null), [peek])
}
