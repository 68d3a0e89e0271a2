import { create } from 'zustand'

interface RequestedFind {
  issueId: string | null
  text: string
}

/** A text to show on an issue's page when it opens, such as the comment for which a search has found the issue. */
export const useRequestedFind = create<RequestedFind>(() => ({ issueId: null, text: '' }))
