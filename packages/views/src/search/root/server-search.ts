import type { DocSearchResult, IssueSearchResult, ProjectSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { searchDocs } from '@quorvel/core/search/search-docs.ts'
import { searchIssues } from '@quorvel/core/search/search-issues.ts'
import { searchLater, typingPause } from '@quorvel/core/search/search-later.ts'
import { searchProjects } from '@quorvel/core/search/search-projects.ts'
import { useEffect, useState } from 'react'
import type { DocEntry } from './object-search.ts'
import { type ScoredHit, scoreText } from './scores.ts'

const MOST_ISSUES = 20
const MOST_PROJECTS = 10
const MOST_DOCS = 10
/** The score of documents whose text matches, but not their title. */
const SERVER_ONLY_SCORE = 20

interface ServerSearchResults {
  /** The query to which these results belong. */
  query: string
  issues: readonly IssueSearchResult[]
  projects: readonly ProjectSearchResult[]
}

export interface ServerSearch {
  results: ServerSearchResults
  isLoading: boolean
  /** The results belong to an earlier query, because the current one is still loading. */
  stale: boolean
}

const nothing: ServerSearchResults = { query: '', issues: [], projects: [] }

/** Searches issues and, if requested, projects on the server. Previous results stay visible while new ones load. */
export function useServerSearch(text: string, { projects }: { projects: boolean }): ServerSearch {
  const query = text.trim()
  const [{ results, answered }, setAnswer] = useState({ results: nothing, answered: '' })
  const asked = query && `${projects} ${query}`
  useEffect(() => {
    const answer = (next: ServerSearchResults) => setAnswer({ results: next, answered: asked })
    if (query === '') {
      answer(nothing)
      return undefined
    }
    return searchLater(async (signal) => {
      const params = { q: query, include_closed: true, signal }
      try {
        const [found, foundProjects] = await Promise.all([
          searchIssues({ ...params, limit: MOST_ISSUES }),
          projects ? searchProjects({ ...params, limit: MOST_PROJECTS, include_archived: true }) : nothing,
        ])
        if (!signal.aborted) answer({ query, issues: found.issues, projects: foundProjects.projects })
      } catch {
        if (!signal.aborted) answer({ ...nothing, query })
      }
    }, typingPause())
  }, [query, projects, asked])
  return { results, isLoading: answered !== asked, stale: results.query !== query }
}

interface DocSearchResults {
  query: string
  docs: readonly DocSearchResult[]
}
const noDocs: DocSearchResults = { query: '', docs: [] }

/** Searches the contents of documents, which are only available on the server. */
export function useDocSearch(text: string, enabled: boolean): DocSearchResults {
  const query = enabled ? text.trim() : ''
  const [results, setResults] = useState(noDocs)
  useEffect(() => {
    if (query === '') {
      setResults(noDocs)
      return undefined
    }
    return searchLater(async (signal) => {
      try {
        const { docs } = await searchDocs({ q: query, limit: MOST_DOCS, signal })
        if (!signal.aborted) setResults({ query, docs })
      } catch {
        if (!signal.aborted) setResults({ ...noDocs, query })
      }
    })
  }, [query])
  return results
}

export interface DocHit extends ScoredHit<DocEntry> {
  /** An excerpt of the matching text, shown instead of the folder. */
  snippet?: string | undefined
  stale?: boolean
}

/** Combines the documents whose title matches with those that the server found by their content. */
export function mergeDocHits(
  local: readonly ScoredHit<DocEntry>[],
  server: readonly DocSearchResult[],
  folders: ReadonlyMap<string, string>,
  query: string,
  stale = false,
): DocHit[] {
  const found = new Map(server.map((doc) => [doc.id, doc]))
  const known = new Set(local.map(({ item }) => item.doc.id))
  return [
    ...local.map((hit): DocHit => {
      const snippet = stale ? undefined : found.get(hit.item.doc.id)?.matchedSnippet
      return snippet ? { ...hit, snippet } : hit
    }),
    ...server
      .filter(({ id }) => !known.has(id))
      .map((doc): DocHit => ({
        item: { doc, folder: doc.folderId ? folders.get(doc.folderId) : undefined },
        score: Math.max(scoreText(doc.title, query), SERVER_ONLY_SCORE),
        snippet: doc.matchedSnippet,
        stale,
      })),
  ]
}
