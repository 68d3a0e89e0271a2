import { messageOf } from '../lib/message-of.ts'
import type { ApiClient } from '../api/client.ts'
import type { Logger } from '../logger.ts'
import { readSessionToken, storeSessionToken } from '../platform/session-token.ts'
import type { StorageAdapter } from '../types/client.ts'
import { PERSONAL_TOKEN_PREFIX } from './personal-token.ts'

export const RETRY_DELAYS_MS = [60_000, 5 * 60_000, 15 * 60_000, 60 * 60_000]
export const MIN_CHECK_INTERVAL_MS = 60_000

/** Personal access tokens have their own lifetime and aren't renewed. */
export const isRenewableSessionToken = (token: string): boolean => !token.startsWith(PERSONAL_TOKEN_PREFIX)

interface SessionRenewalOptions {
  api: Pick<ApiClient, 'refreshSession' | 'setToken'>
  storage: StorageAdapter
  isAuthenticated: () => boolean
  logger: Logger
}

export interface SessionRenewal {
  /** Renews the session if it is due. Cheap enough to be called on every user input. */
  maybeRenew: () => void
  renewNow: () => Promise<void>
  reset: () => void
}

/** Renews the session while somebody uses the window. There is no timer, so an unused window renews nothing. */
export function createSessionRenewal({ api, storage, isAuthenticated, logger }: SessionRenewalOptions): SessionRenewal {
  let nextCheckAt = 0
  let failures = 0
  let running: Promise<void> | undefined

  const waitAfterFailure = (): number => {
    const delay = RETRY_DELAYS_MS[Math.min(failures, RETRY_DELAYS_MS.length - 1)]!
    failures += 1
    nextCheckAt = Date.now() + delay
    return delay
  }

  const renew = async (token: string) => {
    try {
      const answer = await api.refreshSession()
      if (answer.check_again_in_seconds > 0) {
        failures = 0
        nextCheckAt = Date.now() + Math.max(MIN_CHECK_INTERVAL_MS, answer.check_again_in_seconds * 1000)
      } else waitAfterFailure()

      // A sign-out, or a newer token from another window, has priority over this response.
      if (!answer.renewed || !answer.token || !isAuthenticated() || readSessionToken(storage) !== token) return
      storeSessionToken(storage, answer.token)
      api.setToken(answer.token)
      logger.info('session renewed', { expires_at: answer.expires_at })
    } catch (error) {
      const delay = waitAfterFailure()
      const message = messageOf(error)
      logger.debug('session renewal did not complete; keeping the current session', { error: message, delay })
    }
  }

  const renewNow = async (): Promise<void> => {
    if (running) return running
    const token = readSessionToken(storage)
    if (!isAuthenticated() || !token || !isRenewableSessionToken(token)) return undefined
    const attempt = renew(token).finally(() => {
      if (running === attempt) running = undefined
    })
    running = attempt
    return attempt
  }

  return {
    renewNow,
    maybeRenew() {
      if (Date.now() >= nextCheckAt) void renewNow()
    },
    reset() {
      nextCheckAt = 0
      failures = 0
      running = undefined
    },
  }
}

/** Renews the session on user activity. Returns a function that removes the listeners. */
export function watchSessionActivity({ maybeRenew }: SessionRenewal): () => void {
  const stopped = new AbortController()
  const options = { passive: true, signal: stopped.signal }
  for (const sign of ['focus', 'pointerdown', 'keydown']) window.addEventListener(sign, maybeRenew, options)
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && maybeRenew(), options)
  return () => stopped.abort()
}
