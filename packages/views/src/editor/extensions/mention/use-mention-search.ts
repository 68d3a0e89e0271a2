import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import { searchIssues } from '@quorvel/core/search/search-issues.ts'
import { searchLater } from '@quorvel/core/search/search-later.ts'
import { searchProjects } from '@quorvel/core/search/search-projects.ts'
import { useEffect, useState } from 'react'
import { issueToMention, projectToMention } from './mention-candidates.ts'
import type { MentionItem } from './mention-item.ts'

const SERVER_ISSUE_SEARCH_LIMIT = 20
const SERVER_CONTEXT_SEARCH_LIMIT = 8
const SERVER_PROJECT_SEARCH_LIMIT = 8
const SERVER_SEARCH_DEBOUNCE_MS = 150

const nothing: MentionItem[] = []

/** If one of the two searches fails, the results of the other are still returned. */
async function search(q: string, contextSearch: boolean, signal: AbortSignal): Promise<MentionItem[]> {
  if (!getCurrentWsId()) return nothing
  const limit = contextSearch ? SERVER_CONTEXT_SEARCH_LIMIT : SERVER_ISSUE_SEARCH_LIMIT
  const archived = { include_closed: true, include_archived: true }
  const findIssues = async () => {
    const { issues } = await searchIssues({ q, limit, include_closed: true, signal })
    return issues.map(issueToMention)
  }
  const findProjects = async () => {
    const { projects } = await searchProjects({ q, limit: SERVER_PROJECT_SEARCH_LIMIT, ...archived, signal })
    return projects.map(projectToMention)
  }
  const answers = await Promise.allSettled([findIssues(), findProjects()])
  const rows = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
  return contextSearch ? rows.map((row) => ({ ...row, group: 'search' })) : rows
}

/** Searches on the server when the user pauses typing. `query` must be trimmed. */
export function useMentionSearch(query: string, contextSearch: boolean) {
  const [answer, setAnswer] = useState({ query: '', rows: nothing })
  useEffect(() => {
    if (!query) return undefined
    return searchLater(async (signal) => {
      const rows = await search(query, contextSearch, signal)
      if (!signal.aborted) setAnswer({ query, rows })
    }, SERVER_SEARCH_DEBOUNCE_MS)
  }, [query, contextSearch])
  const isAnswered = answer.query === query
  return { found: query && isAnswered ? answer.rows : nothing, isSearching: query !== '' && !isAnswered }
}
