import { afterEach, expect, it, vi } from 'vitest'
import { startPendingBrowserSignIn, takePendingBrowserSignIn } from './pending-browser-sign-in.ts'

afterEach(() => vi.useRealTimers())

const minute = 60_000

it.each([
  { when: 'it comes back soon', wait: minute, isPending: true },
  { when: 'the person took a day', wait: 24 * 60 * minute, isPending: false },
  { when: 'the clock was set back', wait: -minute, isPending: false },
])('knows the sign-in that was begun here, once, when $when: $isPending', ({ wait, isPending }) => {
  vi.useFakeTimers({ now: 1_000_000_000 })
  const stored = new Map<string, string>()
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  }
  expect(takePendingBrowserSignIn(storage)).toBe(false)
  startPendingBrowserSignIn(storage)
  vi.setSystemTime(Date.now() + wait)
  expect([takePendingBrowserSignIn(storage), takePendingBrowserSignIn(storage)]).toEqual([isPending, false])
})
