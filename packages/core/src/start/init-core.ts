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
  /** The session uses the server's cookies instead of a stored token. */
  cookieAuth?: boolean
  identity?: ClientIdentity
}

/** Objects of which the page has a single instance. */
export interface Core {
  /** Changes with the server, cookie mode or client identity. */
  key: string
  authStore: AuthStore
  /** Undefined for cookie sessions. */
  sessionRenewal: SessionRenewal | undefined
}

let current: Core | undefined

const systems = ['macos', 'windows', 'linux', 'unknown'] as const

/**
 * Creates the API client and the stores that depend on it. Called during each render of the page. Creates new ones only
 * if the server, cookie mode or client identity has changed.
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
    // Components send all their requests while mounting. Deferring them to a separate task lets the first frame render
    // earlier. Urgent ones must come first, because the browser sends only six at a time to a server.
    beforeRead: (isUrgent) =>
      globalThis.scheduler?.postTask(() => {}, { priority: isUrgent ? 'user-blocking' : 'user-visible' }),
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
