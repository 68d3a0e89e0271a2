import type { Issue } from '@quorvel/core/types/issue.ts'
import { createContext, use } from 'react'

export type IssueIdentity = Pick<Issue, 'id' | 'identifier'>

const CurrentIssueContext = createContext<IssueIdentity | null>(null)

/**
 * Wrap the texts of an issue's own page in this, so that a mention of the same issue is shown as "this issue". A value of null turns this
 * off for the children.
 */
export const CurrentIssueRenderContextProvider = CurrentIssueContext.Provider

/** Returns the issue whose own texts are being rendered. Null on all other pages. */
export const useCurrentIssueRenderContext = (): IssueIdentity | null => use(CurrentIssueContext)
