import { createContext, use } from 'react'
import { createStore, useStore } from 'zustand'

interface IssueCursorMark {
  /** The issue on which the keyboard cursor is shown. Null where there is none. */
  issueId: string | null
}

export const createIssueCursorMark = () => createStore<IssueCursorMark>(() => ({ issueId: null }))

/** A store, and not the id itself: for each new value React would look through all cards and rows for readers, at every step of a held key. */
export const IssueCursorContext = createContext(createIssueCursorMark())

/** For the few. Cards and rows follow it through `useIssueFacts`, which is the one subscription that each of them has. */
export const useIsIssueCursor = (id: string): boolean =>
  useStore(use(IssueCursorContext), ({ issueId }) => issueId === id)
