/*
 * Checks the installation id and the defaults of the query client. The id tests use a storage
 * backed by a map, and the delay tests pass in their own random number, so both have exact
 * results. The others run real queries and mutations through `createQueryClient` and observe how
 * often a query function runs or what stays cached.
 */
import { MutationObserver, onlineManager, QueryObserver } from '@tanstack/react-query'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { getOrCreateInstallId, INSTALL_ID_KEY } from './install-id.ts'
import { createQueryClient, inboxQueryRetryDelay } from './query-client.ts'

const id = '0f8fad5b-d9cb-469f-a165-70867728950e'

// A valid id is returned in lower case but not written back, so the first row keeps its upper case
// in storage. The other rows generate an id, which is lowered before it is stored.
it.each([
  { held: id.toUpperCase(), answer: id, stored: id.toUpperCase() },
  { held: 'no id', answer: id, stored: id },
  { held: undefined, answer: id, stored: id },
])('has one installation id, found as $held', ({ held, answer, stored }) => {
  const values = new Map(held ? [[INSTALL_ID_KEY, held]] : [])
  const storage = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
  }
  expect(getOrCreateInstallId(storage, () => id.toUpperCase())).toBe(answer)
  expect(values.get(INSTALL_ID_KEY)).toBe(stored)
  expect(() => getOrCreateInstallId({ ...storage, getItem: () => null }, () => 'no id')).toThrow('install id generator')
})

// The delay is 1000 ms doubled per failure, so two failures give 4000. A longer `Retry-After`
// replaces it. The 30,000 cap applies before the random quarter is added, hence 37,500 at most.
it.each([
  { failures: 0, retryAfterMs: undefined, least: 1000, most: 1250 },
  { failures: 2, retryAfterMs: undefined, least: 4000, most: 5000 },
  { failures: 0, retryAfterMs: 10_000, least: 10_000, most: 12_500 },
  { failures: 30, retryAfterMs: undefined, least: 30_000, most: 37_500 },
])('reads the inbox again after $least ms at the earliest', ({ failures, retryAfterMs, least, most }) => {
  const error = new ApiError('busy', 429, '', undefined, retryAfterMs)
  expect(inboxQueryRetryDelay(failures, error, () => 0)).toBe(least)
  expect(inboxQueryRetryDelay(failures, error, () => 1)).toBe(most)
})

it('asks again for an inbox that is busy, not for one that is refused', async () => {
  const client = createQueryClient()
  // Setting defaults for a key replaces the earlier ones, so they are spread in to keep the retry
  // rule while dropping the wait.
  client.setQueryDefaults(['inbox'], { ...client.getQueryDefaults(['inbox']), retryDelay: 0 })
  const ask = async (key: string, status: number) => {
    let asked = 0
    const queryFn = () => {
      asked += 1
      throw new ApiError('', status, '')
    }
    await client.query({ queryKey: [key, 'acme'], queryFn }).catch(() => {})
    return asked
  }
  // 503 is asked once and retried three times, which makes four. 403 is a refusal and ends after
  // the first request.
  expect([await ask('inbox', 503), await ask('inbox', 403)]).toEqual([4, 1])
  client.clear()
})

it('keeps what a mutation has sent only as long as its component', async () => {
  // Must come before the mutation, so that its removal timer is a fake one.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const client = createQueryClient()
  const observer = new MutationObserver(client, { mutationFn: async (_token: string) => {} })
  const unmount = observer.subscribe(() => {})
  await observer.mutate('hush')
  unmount()
  await vi.advanceTimersByTimeAsync(1000)
  expect(client.getMutationCache().getAll()).toEqual([])
})

it('reads what is on screen again when the network comes back', async () => {
  const client = createQueryClient()
  // Only a mounted client listens for the network coming back.
  client.mount()
  const queryFn = vi.fn(() => Promise.resolve(1))
  const stop = new QueryObserver(client, { queryKey: ['shown'], queryFn }).subscribe(() => {})
  onTestFinished(() => {
    stop()
    client.unmount()
    client.clear()
  })
  // The first read has to finish, or the reconnect could join it instead of starting a second one.
  await expect.poll(() => client.getQueryData(['shown'])).toBe(1)
  onlineManager.setOnline(false)
  onlineManager.setOnline(true)
  await expect.poll(() => queryFn.mock.calls.length).toBe(2)
})
