import { entriesUnder } from '@quorvel/core/cache/entries-under.ts'
import type { SidebarList } from '@quorvel/core/issues/cache/issue-entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueryClient, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { useSidebarKeptStore } from '../tree/kept-items.ts'

export interface IssueInTree {
  issueId: string | null
  /** The sidebar lists that contain the issue, or keep its row although it no longer matches. */
  sources: string[]
}

export const NOT_IN_TREE: IssueInTree = { issueId: null, sources: [] }

const startsWith = (key: QueryKey, prefix: QueryKey) => prefix.every((segment, index) => key[index] === segment)

/**
 * Whether a change of this cache entry can change the result of `useIssueInTree`. Called on every cache event, so it
 * must be fast.
 */
export function readsIntoTree(wsId: string, key: QueryKey): boolean {
  if (startsWith(key, issueKeys.sidebarAll(wsId))) return true
  const detail = issueKeys.detail(wsId, '')
  if (key.length !== detail.length || !startsWith(key, detail.slice(0, -1))) return false
  return Object.values(useSidebarKeptStore.getState().held).some(({ id }) => id === key.at(-1))
}

function findInTree(cache: QueryClient, wsId: string, ref: string): IssueInTree {
  // Identifiers are case-insensitive, as on the server.
  const identifier = ref.toLowerCase()
  const matches = (issue: Issue | undefined) =>
    issue !== undefined && (issue.id === ref || issue.identifier.toLowerCase() === identifier)
  const shown = entriesUnder(cache, issueKeys.sidebarAll(wsId)).filter((entry) => entry.isActive())
  const sourceOf = (key: QueryKey) => String(key[issueKeys.sidebarAll(wsId).length])
  let issueId: string | null = null
  const sources = new Set<string>()
  for (const { queryKey, state } of shown) {
    const issue = (state.data as SidebarList | undefined)?.issues.find(matches)
    if (!issue) continue
    issueId = issue.id
    sources.add(sourceOf(queryKey))
  }
  const shownSources = new Set(shown.map(({ queryKey }) => sourceOf(queryKey)))
  for (const [list, { id }] of Object.entries(useSidebarKeptStore.getState().held)) {
    if (!shownSources.has(list) || !matches(cache.getQueryData<Issue>(issueKeys.detail(wsId, id)))) continue
    issueId = id
    sources.add(list)
  }
  return { issueId, sources: [...sources] }
}

/** Returns the sidebar lists that show an issue. `ref` is the issue's id or identifier. */
export function useIssueInTree(wsId: string, ref: string | null): IssueInTree {
  const cache = useQueryClient()
  const subscribe = useCallback(
    (listener: () => void) => {
      const stops = [
        useSidebarKeptStore.subscribe(listener),
        cache.getQueryCache().subscribe(({ query }) => {
          if (readsIntoTree(wsId, query.queryKey)) listener()
        }),
      ]
      return () => {
        for (const stop of stops) stop()
      }
    },
    [cache, wsId],
  )
  // Encoded as a string, so that an unchanged result doesn't cause a re-render.
  const answer = useSyncExternalStore(subscribe, () => {
    if (!ref) return ''
    const { issueId, sources } = findInTree(cache, wsId, ref)
    return issueId ? [issueId, ...sources].join('\n') : ''
  })
  return useMemo(() => {
    const [issueId, ...sources] = answer.split('\n')
    return issueId ? { issueId, sources } : NOT_IN_TREE
  }, [answer])
}
