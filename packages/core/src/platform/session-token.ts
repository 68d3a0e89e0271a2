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
/** The address of the server that issued the token. Missing for tokens that an earlier version stored. */
const SERVER_KEY = 'quorvel_token_server'
const SEALED = 'sealed:'

type TokenStorage = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>

/** The server that this page talks to. */
let currentServer: string | undefined

/** The sealed text seen last and what it holds. The page waits while one is opened, and reads the token for every request. */
let opened: { stored: string; token: string | null } | undefined

const desktop = () => (globalThis as DesktopGlobals).desktopAPI

/** From now on only a token of this server is read. Call it before the first request. */
export function setSessionServer(address: string): void {
  currentServer = address
}

const isFromOtherServer = (storage: TokenStorage): boolean => {
  const server = storage.getItem(SERVER_KEY)
  return server !== null && currentServer !== undefined && server !== currentServer
}

/** Null without a session, for a token of another server, and for one that can't be decrypted, as with a locked keychain. */
export function readSessionToken(storage: TokenStorage = defaultStorage): string | null {
  if (isFromOtherServer(storage)) return null
  const stored = storage.getItem(TOKEN_KEY)
  if (!stored?.startsWith(SEALED)) return stored || null
  if (opened?.stored === stored) return opened.token
  const token = desktop()?.openSecret(stored.slice(SEALED.length)) ?? null
  // Also a failure is remembered: each further try could ask the person for the keychain's password.
  opened = { stored, token }
  return token
}

/** Also true for a token that `readSessionToken` can't give out. Never makes the page wait. */
export const hasSessionToken = (storage: TokenStorage = defaultStorage): boolean => Boolean(storage.getItem(TOKEN_KEY))

export function storeSessionToken(storage: TokenStorage, token: string): void {
  const sealed = desktop()?.sealSecret(token) ?? null
  const stored = sealed === null ? token : SEALED + sealed
  try {
    // Another window must never read the old token beside the new address.
    if (isFromOtherServer(storage)) storage.removeItem(TOKEN_KEY)
    if (currentServer !== undefined) storage.setItem(SERVER_KEY, currentServer)
    storage.setItem(TOKEN_KEY, stored)
    opened = { stored, token }
  } catch (error) {
    // A full storage must not keep anybody out. The session ends with this page then, and the last user's stays gone.
    removeSessionToken(storage)
    logger.warn('the session could not be stored', error)
  }
}

/** Encrypts what a start without a keyring has left in the clear, and notes the server where an earlier version has not. */
export function sealStoredSessionToken(storage: TokenStorage): void {
  const stored = storage.getItem(TOKEN_KEY)
  if (!stored || isFromOtherServer(storage)) return
  if (!stored.startsWith(SEALED)) storeSessionToken(storage, stored)
  else if (currentServer !== undefined) storage.setItem(SERVER_KEY, currentServer)
}

export function removeSessionToken(storage: TokenStorage = defaultStorage): void {
  opened = undefined
  storage.removeItem(TOKEN_KEY)
  storage.removeItem(SERVER_KEY)
}
