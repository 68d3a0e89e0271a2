import { createContext, use } from 'react'
import type { IssueColumns, IssuePeekPosition } from './issue-columns.ts'

/** Scrolls to an issue whose row or card may not be rendered, because views only render the visible ones. */
export type RevealIssue = (issueId: string) => void

/** The actions that a view with a side peek provides to its content. The object is stable. */
export interface IssuePeekActions {
  open: (issueId: string) => void
  /** Opens the issue, or closes the peek if it already shows this issue. */
  toggle: (issueId: string) => void
  close: () => void
  /** Called by a view whenever its order changes, and with null when it unmounts. Use `usePublishedColumns` for this. */
  publishColumns: (columns: IssueColumns | null, reveal?: RevealIssue) => void
}

// There are four separate contexts, so that a change only re-renders the components that use it. All are null outside a view with a side
// peek.
export const IssuePeekActionsContext = createContext<IssuePeekActions | null>(null)
export const IssuePeekIdContext = createContext<string | null>(null)
export const IssuePeekPositionContext = createContext<IssuePeekPosition | null>(null)
export const IssuePeekColumnsContext = createContext<IssueColumns | null>(null)

export const useIssuePeekActions = (): IssuePeekActions | null => use(IssuePeekActionsContext)
export const useIssuePeekId = (): string | null => use(IssuePeekIdContext)
export const useIsIssuePeeked = (issueId: string): boolean => use(IssuePeekIdContext) === issueId
export const useIssuePeekPosition = (): IssuePeekPosition | null => use(IssuePeekPositionContext)
export const useIssuePeekColumns = (): IssueColumns | null => use(IssuePeekColumnsContext)
