import { hashKey, type QueryKey } from '@tanstack/react-query'

const written = new WeakMap<object, string>()

/**
 * The query cache's default key hash, with each object serialised only once: a filter can hold thousands of ids and is
 * hashed on every render. Objects in keys must therefore never be mutated.
 */
export function hashQueryKey(key: QueryKey): string {
  // Concatenated with `+`, which is cheap for long strings, while `join` copies every character.
  let hash = ''
  for (const segment of key) hash += (hash && ',') + hashSegment(segment)
  return `[${hash}]`
}

function hashSegment(segment: unknown): string {
  if (typeof segment === 'string') return JSON.stringify(segment)
  if (typeof segment !== 'object' || segment === null) return hashSingle(segment)
  const known = written.get(segment)
  if (known !== undefined) return known
  const made = hashSingle(segment)
  written.set(segment, made)
  return made
}

const hashSingle = (segment: unknown) => hashKey([segment]).slice(1, -1)
