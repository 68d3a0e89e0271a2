import { useEffect } from 'react'
import type { IssueColumns } from './issue-columns.ts'
import { useIssuePeekActions, type RevealIssue } from './peek-contexts.ts'

/** Tells side peek and keyboard in which order a view shows its issues. Both arguments stay the same until the order changes. */
export function usePublishedColumns(columns: IssueColumns, reveal?: RevealIssue): void {
  const peek = useIssuePeekActions()
  useEffect(() => peek?.publishColumns(columns, reveal), [peek, columns, reveal])
  useEffect(() => () => peek?.publishColumns(null), [peek])
}
