import { hashKey, type QueryKey } from '@tanstack/react-query'

const written = new WeakMap<object, string>()

/**
 * The hash that the query cache gives a key, except that each object is written out only once: a filter can hold thousands of ids,
 * and is hashed on every render. So objects in keys must never be changed.
 */
export const hashQueryKey = (key: QueryKey): string => remember(key, () => hashSegments(key))

/** Added up and not joined: the engine keeps a sum of long strings as its parts, where `join` copies them sign by sign. */
function hashSegments(key: QueryKey): string {
  let hash = ''
  for (const segment of key) hash += (hash && ',') + hashSegment(segment)
  return `[${hash}]`
}

function hashSegment(segment: unknown): string {
  const hash = () => hashKey([segment]).slice(1, -1)
  return typeof segment === 'object' && segment !== null ? remember(segment, hash) : hash()
}

function remember(value: object, hash: () => string): string {
  const known = written.get(value)
  if (known !== undefined) return known
  const made = hash()
  written.set(value, made)
  return made
}
