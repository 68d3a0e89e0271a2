import { createContext, use } from 'react'
import type { IssueColumns, IssuePeekPosition } from './issue-columns.ts'

/** Brings an issue on screen that a view has not drawn, since it draws only what can be seen. */
export type RevealIssue = (issueId: string) => void

/** What a view with a side peek lets everything inside it do. One record for the life of the view. */
export interface IssuePeekActions {
  open: (issueId: string) => void
  /** Closes the peek when it shows that very issue. */
  toggle: (issueId: string) => void
  close: () => void
  /** Each view tells its order whenever it changes, and null when it leaves: see `usePublishedColumns`. */
  publishColumns: (columns: IssueColumns | null, reveal?: RevealIssue) => void
}

// Four contexts, so that a change draws only those again who read it. Outside a view with a peek each is null.
export const IssuePeekActionsContext = createContext<IssuePeekActions | null>(null)
export const IssuePeekIdContext = createContext<string | null>(null)
export const IssuePeekPositionContext = createContext<IssuePeekPosition | null>(null)
export const IssuePeekColumnsContext = createContext<IssueColumns | null>(null)

export const useIssuePeekActions = (): IssuePeekActions | null => use(IssuePeekActionsContext)
export const useIssuePeekId = (): string | null => use(IssuePeekIdContext)
export const useIsIssuePeeked = (issueId: string): boolean => use(IssuePeekIdContext) === issueId
export const useIssuePeekPosition = (): IssuePeekPosition | null => use(IssuePeekPositionContext)
export const useIssuePeekColumns = (): IssueColumns | null => use(IssuePeekColumnsContext)
