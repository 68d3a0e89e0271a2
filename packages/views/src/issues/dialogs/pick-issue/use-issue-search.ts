/*
 * Holds the state of one search box and, in a ref, the function that ends the current search,
 * which both `search` and `reset` call before they change anything.
 */
import type { IssueSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { searchIssues } from '@quorvel/core/search/search-issues.ts'
import { searchLater, typingPause } from '@quorvel/core/search/search-later.ts'
import { useRef, useState } from 'react'

const MOST_RESULTS = 20

interface SearchState {
  query: string
  results: readonly IssueSearchResult[]
  isLoading: boolean
  isFailed: boolean
}
const nothing: SearchState = { query: '', results: [], isLoading: false, isFailed: false }

/**
 * Searches for issues while the user types. A new search cancels the previous one, but the previous results stay visible until it has
 * finished.
 */
export function useIssueSearch() {
  const [state, setState] = useState(nothing)
  const end = useRef<() => void>(undefined)

  const cancel = () => end.current?.()
  const search = (query: string) => {
    cancel()
    const q = query.trim()
    // A blank query sends no request and clears the results, but keeps the text as typed,
    // including its spaces.
    if (!q) {
      setState({ ...nothing, query })
      return
    }
    setState(({ results }) => ({ query, results, isLoading: true, isFailed: false }))
    end.current = searchLater(async (signal) => {
      try {
        const { issues } = await searchIssues({ q, limit: MOST_RESULTS, include_closed: true, signal })
        // A cancelled request can still settle. Without this check, its results would replace the
        // state of the newer query.
        if (!signal.aborted) setState({ query, results: issues, isLoading: false, isFailed: false })
      } catch {
        // Keeps the query and the earlier results next to the error.
        if (!signal.aborted) setState((current) => ({ ...current, isLoading: false, isFailed: true }))
      }
    }, typingPause())
  }

  const reset = () => {
    cancel()
    setState(nothing)
  }
  return { ...state, search, reset }
}
