import { stopAnalytics } from '../analytics/analytics.ts'
import { ApiClient, setApiInstance } from '../api/client.ts'
import { setSchemaLogger } from '../api/parse.ts'
import { createAuthStore, registerAuthStore, type AuthCallbacks, type AuthStore } from '../auth/auth-store.ts'
import { createSessionRenewal, type SessionRenewal } from '../auth/session-renewal.ts'
import { createChatStore, registerChatStore } from '../chat/chat-store.ts'
import { resetConfigStore } from '../config/config-store.ts'
import { createLogger } from '../logger.ts'
import { configureShortcutPlatform, configureShortcutRuntime } from '../shortcuts/shortcut-platform.ts'
import type { ClientIdentity, StorageAdapter } from '../types/client.ts'
import { readSessionToken, sealStoredSessionToken, setSessionServer } from '../platform/session-token.ts'

export interface CoreOptions extends AuthCallbacks {
  apiBaseUrl: string
  storage: StorageAdapter
  /** The session rides on the server's cookies instead of a stored token. */
  cookieAuth?: boolean
  identity?: ClientIdentity
}

/** What the page has one of. */
export interface Core {
  /** Changes with the server, the mode or the identity. */
  key: string
  authStore: AuthStore
  /** Only where the session is a stored token. */
  sessionRenewal: SessionRenewal | undefined
}

let current: Core | undefined

const systems = ['macos', 'windows', 'linux', 'unknown'] as const

/**
 * Builds the client of the server and the stores that hang on it. Called while the page renders, before any screen does, and as
 * often as it likes: only another server, mode or identity builds anew.
 */
export function initCore({ apiBaseUrl, storage, cookieAuth = false, identity, ...callbacks }: CoreOptions): Core {
  const key = [apiBaseUrl, cookieAuth ? 'cookie' : 'token', identity?.platform, identity?.version, identity?.os].join(
    '|',
  )
  if (current?.key === key) return current
  if (current) {
    stopAnalytics()
    resetConfigStore()
  }

  configureShortcutPlatform(systems.find((system) => system === identity?.os) ?? null)
  configureShortcutRuntime(identity?.platform === 'desktop' ? 'desktop' : null)

  const api = new ApiClient(apiBaseUrl, {
    logger: createLogger('api'),
    // A screen asks for all its records while it mounts. In a task of their own, the requests don't hold up its first picture.
    beforeRead: () => globalThis.scheduler?.postTask(() => {}),
    onUnauthorized: () => authStore.getState().sessionExpired(),
    ...(!cookieAuth && { getToken: () => readSessionToken(storage) }),
    ...(identity && { identity }),
  })
  setApiInstance(api)
  setSessionServer(apiBaseUrl)
  setSchemaLogger(createLogger('api-schema'))
  if (!cookieAuth) sealStoredSessionToken(storage)
  const token = cookieAuth ? null : readSessionToken(storage)
  if (token) api.setToken(token)

  const authStore = createAuthStore({ api, storage, cookieAuth, ...callbacks })
  registerAuthStore(authStore)
  registerChatStore(createChatStore({ storage }))

  const sessionRenewal = cookieAuth
    ? undefined
    : createSessionRenewal({
        api,
        storage,
        isAuthenticated: () => authStore.getState().status === 'authenticated',
        logger: createLogger('auth'),
      })
  current = { key, authStore, sessionRenewal }
  return current
}
