import type { BatchUpdateIssuesResult, IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { BatchIssueUpdate } from '@quorvel/core/issues/mutations/batch-update-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { createContext, use, type ReactNode } from 'react'
import type { CreateDefaults } from '../../grouping/board-group.ts'

export interface IssueWriteOptions {
  onSuccess?: (saved: Issue) => void
  onError?: (error: Error) => void
  onSettled?: () => void
  /** The message to show if the error has none of its own. */
  errorMessage?: string
  /** The new title, if its field has already closed. It is shown with the error. */
  typedTitle?: string
}

/**
 * The functions by which the rows, menus and drags of a page change its issues. A failed change is rolled back and
 * reported to the user.
 */
export interface IssueSurfaceActions {
  isPending: boolean
  createIssue: (defaults?: CreateDefaults) => void
  updateIssue: (issueId: string, updates: IssueUpdate, options?: IssueWriteOptions) => void
  moveIssue: (issueId: string, updates: IssueUpdate, options?: IssueWriteOptions) => void
  batchUpdate: (
    issueIds: readonly string[],
    updates: IssueUpdate,
    more?: Pick<BatchIssueUpdate, 'labels' | 'properties'>,
  ) => Promise<BatchUpdateIssuesResult>
  /** Resolves to the number of deleted issues, which can be lower than the number of ids. */
  batchDelete: (issueIds: readonly string[]) => Promise<{ deleted: number }>
}

const IssueSurfaceActionsContext = createContext<IssueSurfaceActions | null>(null)

interface IssueSurfaceActionsProviderProps {
  actions: IssueSurfaceActions
  children: ReactNode
}

export const IssueSurfaceActionsProvider = ({ actions, children }: IssueSurfaceActionsProviderProps) => (
  <IssueSurfaceActionsContext value={actions}>{children}</IssueSurfaceActionsContext>
)

/** Returns null outside an issue page. */
export const useIssueSurfaceActionsOptional = (): IssueSurfaceActions | null => use(IssueSurfaceActionsContext)
