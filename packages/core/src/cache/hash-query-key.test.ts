/*
 * Compares the key hash with the library's `hashKey`, because the cache functions look entries up
 * by this string and a different one would miss them, and checks that an object in a key is
 * serialised once.
 */
import { hashKey, type QueryKey } from '@tanstack/react-query'
import { expect, it } from 'vitest'
import { hashQueryKey } from './hash-query-key.ts'

it.each<{ key: QueryKey }>([
  { key: [] },
  { key: ['', 'issues', 1, null, undefined, true] },
  { key: ['issues', { b: 1, a: [2, { d: undefined, c: 'x' }] }, [3, []], {}] },
])('names $key as the query cache does', ({ key }) => {
  expect(hashQueryKey(key)).toBe(hashKey(key))
})

it('writes a long filter out once, in however many keys it stands', () => {
  let timesRead = 0
  // The getter counts serialisations. Three keys share this object, so the later two must reuse
  // its remembered text.
  const filter = {
    get ids() {
      timesRead += 1
      return ['a', 'b']
    },
  }
  const hashes = [1, 2, 3].map((page) => hashQueryKey(['rows', filter, page]))
  expect(new Set(hashes).size).toBe(3)
  expect(timesRead).toBe(1)
})
