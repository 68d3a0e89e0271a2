import type { StorageAdapter } from '../types/client.ts'
import { defaultStorage } from './storage.ts'

/**
 * The one place that knows how the session's token lies in storage. All windows share it.
 * placeholder: seal it with the system's own encryption once the desktop bridge offers that; a clear token stays readable
 */
const TOKEN_KEY = 'quorvel_token'

type TokenStorage = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>

export const readSessionToken = (storage: TokenStorage = defaultStorage): string | null =>
  storage.getItem(TOKEN_KEY) || null

export const storeSessionToken = (storage: TokenStorage, token: string): void => storage.setItem(TOKEN_KEY, token)

export const removeSessionToken = (storage: TokenStorage = defaultStorage): void => storage.removeItem(TOKEN_KEY)
