import { defaultStorage } from '../platform/storage.ts'

/**
 * Remembers that a sign-in was sent off to the system browser and has not come back. Any web page can open a sign-in link, and
 * could sign this client in as somebody else: only while one is awaited is a link taken without a question.
 */
const KEY = 'quorvel_pending_browser_sign_in'
/** Long enough for a password manager, a second factor and a new password. */
const LIFETIME_MS = 15 * 60 * 1000

type PendingStorage = Pick<typeof defaultStorage, 'getItem' | 'setItem' | 'removeItem'>

export function startPendingBrowserSignIn(storage: PendingStorage = defaultStorage): void {
  try {
    storage.setItem(KEY, String(Date.now()))
  } catch {
    // A full storage costs a question when the browser comes back, no more.
  }
}

/** Whether a sign-in begun here is still awaited. It counts once: a second link finds nothing pending. */
export function takePendingBrowserSignIn(storage: PendingStorage = defaultStorage): boolean {
  const startedAt = storage.getItem(KEY)
  storage.removeItem(KEY)
  if (startedAt === null) return false
  const age = Date.now() - Number(startedAt)
  return age >= 0 && age < LIFETIME_MS
}
