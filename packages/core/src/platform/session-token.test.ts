/*
 * Exercises the session token functions on a map that stands in for local storage and a fake
 * desktop bridge that seals text in angle brackets. Writing to the map directly imitates another
 * window or an earlier version, since it bypasses the token cached in the module. Counting calls
 * of `openSecret` shows when that cache was used.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  hasSessionToken,
  readSessionToken,
  removeSessionToken,
  sealStoredSessionToken,
  setSessionServer,
  storeSessionToken,
} from './session-token.ts'

const KEY = 'quorvel_token'
const values = new Map<string, string>()
const storage = {
  getItem: (key: string) => values.get(key) ?? null,
  setItem: (key: string, value: string) => void values.set(key, value),
  removeItem: (key: string) => void values.delete(key),
}
const sealSecret = (text: string) => `<${text}>`
/**
 * Returns null for text without the brackets, like a secret that can't be decrypted here.
 */
const openSecret = vi.fn((sealed: string) => /^<(.*)>$/.exec(sealed)?.[1] ?? null)

beforeEach(() => {
  openSecret.mockClear()
  vi.stubGlobal('desktopAPI', { openSecret, sealSecret })
})
// Also clears the module's cached token. The session server stays set, so tests that expect none
// must run before the one that sets it.
afterEach(() => {
  removeSessionToken(storage)
  vi.unstubAllGlobals()
})

it('asks the main process once for each token that another window has stored, and never for its own', () => {
  storeSessionToken(storage, 'mine')
  expect(values.get(KEY)).toBe('sealed:<mine>')
  expect(readSessionToken(storage)).toBe('mine')
  expect(openSecret).not.toHaveBeenCalled()

  // The stored text now differs from the cached one, so the first read decrypts it and the second
  // uses the cache.
  values.set(KEY, 'sealed:<new>')
  expect([readSessionToken(storage), readSessionToken(storage)]).toEqual(['new', 'new'])
  expect(openSecret).toHaveBeenCalledOnce()
  values.delete(KEY)
  expect(readSessionToken(storage)).toBeNull()
})

it('reads what an earlier version stored, and seals it', () => {
  values.set(KEY, 'old')
  expect(readSessionToken(storage)).toBe('old')
  sealStoredSessionToken(storage)
  // The second call finds the prefix and must not seal the token again.
  sealStoredSessionToken(storage)
  expect([values.get(KEY), readSessionToken(storage)]).toEqual(['sealed:<old>', 'old'])
})

it('knows of a session that it cannot open', () => {
  values.set(KEY, 'sealed:by another machine')
  expect([readSessionToken(storage), hasSessionToken(storage)]).toEqual([null, true])
})

// Both rows yield no sealed text, so the token is stored as it is.
it.each([
  { where: 'a browser', desktopAPI: undefined },
  { where: 'a system without a keyring', desktopAPI: { sealSecret: () => null } },
])('keeps the session in $where', ({ desktopAPI }) => {
  vi.stubGlobal('desktopAPI', desktopAPI)
  storeSessionToken(storage, 'clear')
  sealStoredSessionToken(storage)
  expect([values.get(KEY), readSessionToken(storage)]).toEqual(['clear', 'clear'])
})

it('gives a token only to the server that issued it', () => {
  setSessionServer('https://one.example')
  storeSessionToken(storage, 'of one')
  setSessionServer('https://two.example')
  // Must leave the other server's token alone. Recording the current server here would hand that
  // token to it.
  sealStoredSessionToken(storage)
  expect([readSessionToken(storage), hasSessionToken(storage)]).toEqual([null, true])
  setSessionServer('https://one.example')
  expect(readSessionToken(storage)).toBe('of one')

  setSessionServer('https://two.example')
  // There is one slot for all servers, so this replaces the first server's token, and switching
  // back finds nothing readable.
  storeSessionToken(storage, 'of two')
  expect(readSessionToken(storage)).toBe('of two')
  setSessionServer('https://one.example')
  expect(readSessionToken(storage)).toBeNull()
})
