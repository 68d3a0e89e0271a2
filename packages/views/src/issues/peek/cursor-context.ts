import { createContext, use } from 'react'

/** The issue on which the keyboard cursor is shown. Null where there is none. */
export const IssueCursorContext = createContext<string | null>(null)

/** For the few. Cards and rows follow it through `useIssueFacts`, or each step of the cursor would draw all of them again. */
export const useIsIssueCursor = (issueId: string): boolean => use(IssueCursorContext) === issueId
