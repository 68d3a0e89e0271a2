import { hashKey, type QueryKey } from '@tanstack/react-query'

const written = new WeakMap<object, string>()

/**
 * The hash that the query cache gives a key, except that each object is written out only once: a filter can hold thousands of ids,
 * and is hashed on every render. So objects in keys must never be changed.
 */
export function hashQueryKey(key: QueryKey): string {
  // Added up and not joined: the engine keeps a sum of long strings as its parts, where `join` copies them sign by sign.
  let hash = ''
  for (const segment of key) hash += (hash && ',') + hashSegment(segment)
  return `[${hash}]`
}

function hashSegment(segment: unknown): string {
  if (typeof segment === 'string') return JSON.stringify(segment)
  if (typeof segment !== 'object' || segment === null) return hashAlone(segment)
  const known = written.get(segment)
  if (known !== undefined) return known
  const made = hashAlone(segment)
  written.set(segment, made)
  return made
}

const hashAlone = (segment: unknown) => hashKey([segment]).slice(1, -1)
