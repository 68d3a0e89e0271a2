import type { DesktopGlobals } from '../desktop/bridge.ts'
import { createLogger } from '../logger.ts'
import type { StorageAdapter } from '../types/client.ts'
import { defaultStorage } from './storage.ts'

const logger = createLogger('auth')

/**
 * All windows share it, and only this file knows how it lies in storage: sealed with the system's own encryption. It lies there
 * in the clear where the system offers none (Linux without a keyring, a plain browser), and where an earlier version left it.
 */
const TOKEN_KEY = 'quorvel_token'
const SEALED = 'sealed:'

type TokenStorage = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>

/** The sealed text seen last and what it holds. The page waits while one is opened, and reads the token for every request. */
let opened: { stored: string; token: string } | undefined

const desktop = () => (globalThis as DesktopGlobals).desktopAPI

export function readSessionToken(storage: TokenStorage = defaultStorage): string | null {
  const stored = storage.getItem(TOKEN_KEY)
  if (!stored?.startsWith(SEALED)) return stored || null
  if (opened?.stored === stored) return opened.token
  const token = desktop()?.openSecret(stored.slice(SEALED.length)) ?? null
  if (token !== null) opened = { stored, token }
  return token
}

/** Also true for a token that can't be opened any more, as after a change of the system's key. Never makes the page wait. */
export const hasSessionToken = (storage: TokenStorage = defaultStorage): boolean => Boolean(storage.getItem(TOKEN_KEY))

export function storeSessionToken(storage: TokenStorage, token: string): void {
  const sealed = desktop()?.sealSecret(token) ?? null
  const stored = sealed === null ? token : SEALED + sealed
  try {
    storage.setItem(TOKEN_KEY, stored)
    opened = { stored, token }
  } catch (error) {
    // A full storage must not keep anybody out. The session ends with this page then, and the last user's stays gone.
    removeSessionToken(storage)
    logger.warn('the session could not be stored', error)
  }
}

/** Seals what an earlier version, or a start without a keyring, has left in the clear. */
export function sealStoredSessionToken(storage: TokenStorage): void {
  const stored = storage.getItem(TOKEN_KEY)
  if (stored && !stored.startsWith(SEALED)) storeSessionToken(storage, stored)
}

export function removeSessionToken(storage: TokenStorage = defaultStorage): void {
  opened = undefined
  storage.removeItem(TOKEN_KEY)
}
