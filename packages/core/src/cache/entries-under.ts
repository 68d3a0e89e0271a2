import { partialMatchKey, type Query, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { drop, put, type GroupedSets } from './grouped-sets.ts'

/** Families are named by the first words of their keys; ids and filters follow. */
const MOST_WORDS = 3

const nameOf = (words: QueryKey) => words.join('\0')

/** The words that a key begins with, up to the first segment that is none. */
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
 * The cached entries whose keys begin like this, without a look at all the others: events come by the hundred, and thousands of entries
 * can be cached. The query cache's own search looks at every one.
 */
export function entriesUnder(client: QueryClient, prefix: QueryKey): Query[] {
  const words = firstWords(prefix)
  const family = [...(familiesOf(client).get(nameOf(words)) ?? [])]
  return words.length === prefix.length ? family : family.filter(({ queryKey }) => partialMatchKey(queryKey, prefix))
}
