import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noopLogger } from '../logger.ts'
import { createSessionRenewal, MIN_CHECK_INTERVAL_MS, RETRY_DELAYS_MS } from './session-renewal.ts'

const [firstDelay = 0, secondDelay = 0] = RETRY_DELAYS_MS
const renewed = { renewed: true, token: 'next', expires_at: null, check_again_in_seconds: 3600 }

let stored: string | null
let isAuthenticated: boolean
let refreshSession: () => Promise<typeof renewed>
const storage = {
  getItem: () => stored,
  setItem: (_key: string, value: string) => void (stored = value),
  removeItem: () => void (stored = null),
  keys: () => [],
}

function createRenewal() {
  const asked = vi.fn<() => Promise<typeof renewed>>(() => refreshSession())
  const api = { refreshSession: asked, setToken: () => {} }
  const renewal = createSessionRenewal({ api, storage, isAuthenticated: () => isAuthenticated, logger: noopLogger })
  /** Whether user activity after this delay sends a renewal request. */
  const asksAfter = async (milliseconds: number) => {
    const before = asked.mock.calls.length
    await vi.advanceTimersByTimeAsync(milliseconds)
    renewal.maybeRenew()
    await vi.advanceTimersByTimeAsync(0)
    return asked.mock.calls.length > before
  }
  return { asksAfter, renewal }
}

beforeEach(() => {
  vi.useFakeTimers()
  stored = 'first'
  isAuthenticated = true
  refreshSession = async () => renewed
})
afterEach(() => void vi.useRealTimers())

it.each([
  { when: 'the server says when', answer: renewed, next: 3600_000 },
  { when: 'it says too soon', answer: { ...renewed, check_again_in_seconds: 1 }, next: MIN_CHECK_INTERVAL_MS },
  { when: 'it does not say', answer: { ...renewed, check_again_in_seconds: 0 }, next: firstDelay },
])('renews, and asks again when it may: $when', async ({ answer, next }) => {
  refreshSession = async () => answer
  const { asksAfter } = createRenewal()
  expect(await asksAfter(0)).toBe(true)
  expect(stored).toBe('next')
  expect([await asksAfter(next - 1), await asksAfter(1)]).toEqual([false, true])
})

it('keeps the session when a renewal fails, and waits longer each time', async () => {
  refreshSession = () => Promise.reject(new Error('no network'))
  const { asksAfter } = createRenewal()
  expect([await asksAfter(0), await asksAfter(firstDelay - 1), await asksAfter(1)]).toEqual([true, false, true])
  expect([await asksAfter(secondDelay - 1), await asksAfter(1)]).toEqual([false, true])
  expect(stored).toBe('first')
})

it.each([
  { when: 'the user signed out', change: () => void (isAuthenticated = false), kept: 'first' },
  { when: 'another window stored a token', change: () => void (stored = 'other'), kept: 'other' },
])('drops an answer that comes after $when', async ({ change, kept }) => {
  refreshSession = async () => {
    change()
    return renewed
  }
  await createRenewal().renewal.renewNow()
  expect(stored).toBe(kept)
})

it.each([
  { when: 'nobody is signed in', signedIn: false, token: 'first' },
  { when: 'there is no token', signedIn: true, token: null },
  { when: 'the token is a personal one', signedIn: true, token: 'qvp_1' },
])('asks nothing when $when, and is not late afterwards', async ({ signedIn, token }) => {
  const { asksAfter } = createRenewal()
  isAuthenticated = signedIn
  stored = token
  expect(await asksAfter(0)).toBe(false)
  isAuthenticated = true
  stored = 'first'
  expect(await asksAfter(0)).toBe(true)
})
