import { expect, it } from 'vitest'
import { RecentlyUsedMap } from './recently-used-map.ts'

it('drops the entry that was not used the longest', () => {
  const map = new RecentlyUsedMap<string, string>(2)
  for (const key of ['a', 'b', 'a', 'c']) map.getOrMake(key, () => `made ${key}`)
  expect([map.has('a'), map.has('b'), map.has('c'), map.size]).toEqual([true, false, true, 2])
})

it('caches nothing when making the value fails', () => {
  const map = new RecentlyUsedMap<string, string>(2)
  expect(() =>
    map.getOrMake('a', () => {
      throw new Error('no')
    }),
  ).toThrow('no')
  expect(map.has('a')).toBe(false)
})
