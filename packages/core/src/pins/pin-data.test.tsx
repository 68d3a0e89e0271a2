/*
 * Runs the pin mutations against a fake API and reads their effect from the query cache. Each test
 * starts with a fresh cache, a signed-in user and a current workspace, which together give the
 * hooks the key that the helpers read. The fake handlers record the cached order while the request
 * runs, so the tests tell an early write from one made after the answer.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { ApiError } from '../api/api-error.ts'
import { registerAuthStore, type AuthState } from '../auth/auth-store.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Pin } from '../types/workspace.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { pinKeys } from './keys.ts'
import { useCreatePin, useDeletePin, useReorderPins } from './pin-data.ts'

/**
 * `map` passes the index as `position`, so a, b and c get 0, 1 and 2.
 */
const pin = (id: string, position = 0): Pin => ({ id, item_type: 'issue', item_id: `issue-${id}`, position })
const [a, b, c] = ['a', 'b', 'c'].map(pin) as [Pin, Pin, Pin]
/**
 * Must match the user and workspace id set in `beforeEach`, because the hooks build their key from
 * those.
 */
const key = pinKeys.list('ws', 'ann')

let cache: QueryClient
const pinned = () =>
  cache
    .getQueryData<Pin[]>(key)
    ?.map(({ id }) => id)
    .join(' ')
const isStale = () => cache.getQueryState(key)?.isInvalidated

beforeEach(() => {
  cache = createTestCache()
  registerAuthStore(createStore<AuthState>()(() => ({ user: { id: 'ann' } }) as AuthState))
  setCurrentWorkspace('acme', 'ws')
})

it('a new pin is in a list that was never read, which is still read later', async () => {
  useFakeApi({ createPin: async () => a })
  const create = await runHook(cache, useCreatePin)
  // Both calls answer with the same pin, so the second must find its id in the list and add
  // nothing.
  for (let times = 0; times < 2; times++) await create.current.mutateAsync({ item_type: 'issue', item_id: 'issue-a' })
  expect([pinned(), isStale()]).toEqual(['a', true])
})

it('a removed pin goes at once, and comes back when it is refused', async () => {
  cache.setQueryData(key, [a, b, c])
  const seen: unknown[] = []
  useFakeApi({
    async deletePin(...item: unknown[]) {
      seen.push(...item, pinned())
      throw new ApiError('No', 500, 'Error')
    },
  })
  const remove = await runHook(cache, useDeletePin)
  await expect(remove.current.mutateAsync({ itemType: 'issue', itemId: 'issue-b' })).rejects.toThrow('No')
  // The list is already 'a c' during the request, and the undo puts b back in its old place.
  expect([...seen, pinned(), isStale()]).toEqual(['issue', 'issue-b', 'a c', 'a b c', true])
})

it.each([
  { outcome: 'accepted', after: 'c a b', stale: false },
  { outcome: 'refused', after: 'a b c', stale: true },
])('an order that is $outcome leaves $after', async ({ outcome, after, stale }) => {
  cache.setQueryData(key, [a, b, c])
  const sent: unknown[] = []
  useFakeApi({
    async reorderPins(order: unknown) {
      sent.push(order, pinned())
      if (outcome === 'refused') throw new ApiError('No', 500, 'Error')
    },
  })
  const reorder = await runHook(cache, useReorderPins)
  // The refusal is swallowed so that both rows reach the checks below.
  await reorder.current.mutateAsync([c, a, b]).catch(() => {})
  // Sent positions are the new index plus one, whatever position the pins held before.
  const items = [
    { id: 'c', position: 1 },
    { id: 'a', position: 2 },
    { id: 'b', position: 3 },
  ]
  expect(sent).toEqual([{ items }, 'c a b'])
  expect([pinned(), isStale()]).toEqual([after, stale])
})
