import { createContext, use } from 'react'
import { createStore, useStore } from 'zustand'

interface IssueCursorMark {
  /** The issue with the keyboard cursor. Null if there is no cursor. */
  issueId: string | null
}

export const createIssueCursorMark = () => createStore<IssueCursorMark>(() => ({ issueId: null }))

/**
 * Contains a store instead of the id. If the context's value changed with each step of the cursor, React would have to search all cards and
 * rows for consumers.
 */
export const IssueCursorContext = createContext(createIssueCursorMark())

/** For components that don't use `useIssueFacts`. Cards and rows should use that hook, so that each of them has only one subscription. */
export const useIsIssueCursor = (id: string): boolean =>
  useStore(use(IssueCursorContext), ({ issueId }) => issueId === id)
