import type { DesktopGlobals } from '../desktop/bridge.ts'
import { createLogger } from '../logger.ts'
import type { StorageAdapter } from '../types/client.ts'
import { defaultStorage } from './storage.ts'

const logger = createLogger('auth')

/**
 * The session token, shared by all windows. Only this file knows its stored format: it is encrypted with the system's
 * keychain. Without one (Linux without a keyring, or a browser) it is stored as plain text, as in earlier versions.
 */
const TOKEN_KEY = 'quorvel_token'
/** The URL of the server that issued the token. Missing for tokens that an earlier version stored. */
const SERVER_KEY = 'quorvel_token_server'
const SEALED = 'sealed:'

type TokenStorage = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>

/** The server to which this page is connected. */
let currentServer: string | undefined

/** Caches the last decrypted token. Decryption blocks the page, and the token is needed for every request. */
let opened: { stored: string; token: string | null } | undefined

const desktop = () => (globalThis as DesktopGlobals).desktopAPI

/** Sets the server whose token can be read. Call it before the first request. */
export function setSessionServer(address: string): void {
  currentServer = address
}

const isFromOtherServer = (storage: TokenStorage): boolean => {
  const server = storage.getItem(SERVER_KEY)
  return server !== null && currentServer !== undefined && server !== currentServer
}

/**
 * Reads the session token. Null without a session, for another server's token, and if the token can't be decrypted, for
 * example because the keychain is locked.
 */
export function readSessionToken(storage: TokenStorage = defaultStorage): string | null {
  if (isFromOtherServer(storage)) return null
  const stored = storage.getItem(TOKEN_KEY)
  if (!stored?.startsWith(SEALED)) return stored || null
  if (opened?.stored === stored) return opened.token
  const token = desktop()?.openSecret(stored.slice(SEALED.length)) ?? null
  // Failures are cached too, because each attempt could ask the person for the keychain's password.
  opened = { stored, token }
  return token
}

/** Whether a session token is stored, even if `readSessionToken` can't return it. Never blocks the page. */
export const hasSessionToken = (storage: TokenStorage = defaultStorage): boolean => Boolean(storage.getItem(TOKEN_KEY))

/** Whether a token of the current server is stored that may only be unreadable for now. Never blocks the page. */
export const hasCurrentServerToken = (storage: TokenStorage = defaultStorage): boolean =>
  hasSessionToken(storage) && !isFromOtherServer(storage)

export function storeSessionToken(storage: TokenStorage, token: string): void {
  const sealed = desktop()?.sealSecret(token) ?? null
  const stored = sealed === null ? token : SEALED + sealed
  try {
    // The old token is removed first, so that another window never reads it together with the new server.
    if (isFromOtherServer(storage)) storage.removeItem(TOKEN_KEY)
    if (currentServer !== undefined) storage.setItem(SERVER_KEY, currentServer)
    storage.setItem(TOKEN_KEY, stored)
    opened = { stored, token }
  } catch (error) {
    // If the storage is full, the person can still sign in, but the session ends with this page. The previous user's
    // token must be removed in any case.
    removeSessionToken(storage)
    logger.warn('the session could not be stored', error)
  }
}

/**
 * Encrypts a token that was stored as plain text, and adds the server's URL if an earlier version has not stored it.
 */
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
