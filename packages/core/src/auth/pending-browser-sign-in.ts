import { defaultStorage } from '../platform/storage.ts'

/**
 * Remembers that a sign-in is in progress in the system browser. Any web page can open a sign-in link and thereby sign
 * this client in as another user, so a link is accepted without a question only while one is expected.
 */
const KEY = 'quorvel_pending_browser_sign_in'
/** Long enough for a password manager, a second factor and a new password. */
const LIFETIME_MS = 15 * 60 * 1000

type PendingStorage = Pick<typeof defaultStorage, 'getItem' | 'setItem' | 'removeItem'>

export function startPendingBrowserSignIn(storage: PendingStorage = defaultStorage): void {
  try {
    storage.setItem(KEY, String(Date.now()))
  } catch {
    // If the storage is full, the person is asked when the link arrives.
  }
}

/** Whether a sign-in that began here is still expected. Returns true only once, so a second link needs confirmation. */
export function takePendingBrowserSignIn(storage: PendingStorage = defaultStorage): boolean {
  const startedAt = storage.getItem(KEY)
  storage.removeItem(KEY)
  if (startedAt === null) return false
  const age = Date.now() - Number(startedAt)
  return age >= 0 && age < LIFETIME_MS
}
