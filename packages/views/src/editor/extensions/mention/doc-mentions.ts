import type { DocSummary } from '@quorvel/core/api/endpoints/docs.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { DOCS_V1_FLAG, featureFlagEnabled } from '@quorvel/core/config/feature-flags.ts'
import { docKeys, docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { matchesName } from '@quorvel/core/lib/pinyin.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import { hashKey, type QueryClient } from '@tanstack/react-query'
import type { MentionItem } from './mention-item.ts'

const MATCHED_DOC_ITEMS = 8
const RECENT_DOC_ITEMS = 5

export const docsEnabled = (): boolean => featureFlagEnabled(configStore.getState().featureFlags, DOCS_V1_FLAG)

type Doc = Pick<DocSummary, 'id' | 'title' | 'updatedAt'>

/**
 * Returns the documents that match the query or, without one, the most recently changed ones. Documents without a
 * title are omitted.
 */
export function matchDocMentions(docs: readonly Doc[], typed: string): MentionItem[] {
  const query = typed.trim().toLowerCase()
  const titled = docs.filter(({ title }) => title.trim() !== '')
  const found = query
    ? titled.filter(({ title }) => matchesName(title, query)).slice(0, MATCHED_DOC_ITEMS)
    : titled.toSorted((a, b) => (a.updatedAt < b.updatedAt ? 1 : -1)).slice(0, RECENT_DOC_ITEMS)
  return found.map(({ id, title }) => ({ id, label: title, type: 'doc' }))
}

/** Returns the matching documents that are already in the cache. */
export function knownDocMentions(cache: QueryClient, typed: string): MentionItem[] {
  const ws = getCurrentWsId()
  const tree = ws && docsEnabled() ? cache.getQueryData(docTreeOptions(ws).queryKey) : undefined
  return tree ? matchDocMentions(tree.docs, typed) : []
}

export function loadDocMentions(cache: QueryClient): void {
  const ws = getCurrentWsId()
  // If documents are disabled, the menu still shows its other items.
  if (ws && docsEnabled() && !cache.getQueryData(docTreeOptions(ws).queryKey))
    void cache.prefetchQuery(docTreeOptions(ws))
}

/** Calls back when the documents in the cache have changed. */
export function subscribeToDocMentions(cache: QueryClient, refresh: () => void): () => void {
  const ws = getCurrentWsId()
  if (!ws) return () => {}
  const tree = hashKey(docKeys.tree(ws))
  return cache.getQueryCache().subscribe(({ type, query }) => {
    if (type === 'updated' && query.queryHash === tree) refresh()
  })
}
