import { partialMatchKey, type Query, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { drop, put, type GroupedSets } from './grouped-sets.ts'

/** The leading words of a query key name its family; ids and filters follow. */
const MOST_WORDS = 3

const nameOf = (words: QueryKey) => words.join('\0')

/** The leading string segments of a key, at most three. */
function firstWords(key: QueryKey): QueryKey {
  const end = key.findIndex((segment) => typeof segment !== 'string')
  return key.slice(0, Math.min(end < 0 ? key.length : end, MOST_WORDS))
}

const families = new WeakMap<QueryClient, GroupedSets<Query>>()

function familiesOf(client: QueryClient): GroupedSets<Query> {
  const known = families.get(client)
  if (known) return known
  const made: GroupedSets<Query> = new Map()
  families.set(client, made)
  const inEachFamily = (query: Query, change: typeof put) => {
    const words = firstWords(query.queryKey)
    for (let count = 0; count <= words.length; count++) change(made, nameOf(words.slice(0, count)), query)
  }
  const cache = client.getQueryCache()
  for (const query of cache.getAll()) inEachFamily(query, put)
  cache.subscribe(({ type, query }) => {
    if (type === 'added') inEachFamily(query, put)
    if (type === 'removed') inEachFamily(query, drop)
  })
  return made
}

/**
 * The cached queries whose keys start with `prefix`, found through an index. The query cache's own search scans every
 * entry, which is too slow for hundreds of events a second and thousands of entries.
 */
export function entriesUnder(client: QueryClient, prefix: QueryKey): Query[] {
  const words = firstWords(prefix)
  const family = [...(familiesOf(client).get(nameOf(words)) ?? [])]
  return words.length === prefix.length ? family : family.filter(({ queryKey }) => partialMatchKey(queryKey, prefix))
}
