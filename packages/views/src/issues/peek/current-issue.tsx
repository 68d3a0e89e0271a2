import type { Issue } from '@quorvel/core/types/issue.ts'
import { createContext, use } from 'react'

export type IssueIdentity = Pick<Issue, 'id' | 'identifier'>

const CurrentIssueContext = createContext<IssueIdentity | null>(null)

/** Around the texts of an issue on its own page, so that a mention of it there says "this issue". Null ends it for what lies inside. */
export const CurrentIssueRenderContextProvider = CurrentIssueContext.Provider

/** The issue whose text is being drawn. Null on all other screens. */
export const useCurrentIssueRenderContext = (): IssueIdentity | null => use(CurrentIssueContext)
