import { createLogger } from '../logger.ts'
import type { StorageAdapter } from '../types/client.ts'
import { defaultStorage } from './storage.ts'

const logger = createLogger('auth')

/** All windows share it, and only this file knows how it lies in storage. */
// placeholder: sealing the session token with the system's own encryption, once the desktop bridge offers that; clear ones stay readable
const TOKEN_KEY = 'quorvel_token'

type TokenStorage = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>

export const readSessionToken = (storage: TokenStorage = defaultStorage): string | null =>
  storage.getItem(TOKEN_KEY) || null

export function storeSessionToken(storage: TokenStorage, token: string): void {
  try {
    storage.setItem(TOKEN_KEY, token)
  } catch (error) {
    // A full storage must not keep anybody out. The session ends with this page then, and the last user's stays gone.
    storage.removeItem(TOKEN_KEY)
    logger.warn('the session could not be stored', error)
  }
}

export const removeSessionToken = (storage: TokenStorage = defaultStorage): void => storage.removeItem(TOKEN_KEY)
