import { useStore } from 'zustand'
import { createStore, type StoreApi } from 'zustand/vanilla'
import { identify, resetAnalytics } from '../analytics/analytics.ts'
import { ApiError } from '../api/api-error.ts'
import type { ApiClient } from '../api/client.ts'
import { withinLimit } from '../api/within-limit.ts'
import { hasSessionToken, readSessionToken, removeSessionToken, storeSessionToken } from '../platform/session-token.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { StorageAdapter } from '../types/client.ts'
import type { User } from '../types/user.ts'
import { forgetDataOwner, readDataOwner } from './client-session-data.ts'

export type AuthStatus = 'authenticating' | 'authenticated' | 'unauthenticated' | 'recovering'

/** Asks whether the signed-in person may be signed out, and their unsent drafts deleted, for somebody else. */
export type MayReplaceUser = (next: User, current: User) => boolean | Promise<boolean>

export interface AuthState {
  user: User | null
  /** The session is being established, or established again. */
  isLoading: boolean
  status: AuthStatus
  /** Each change starts the session check anew. */
  retryGeneration: number
  /** The page was signed out because the server refused its session. */
  expired: boolean

  sendCode(email: string): Promise<void>
  verifyCode(email: string, code: string): Promise<User>
  passwordLogin(email: string, password: string): Promise<User>
  loginWithGoogle(code: string, redirectUri: string): Promise<User>
  loginWithDingTalk(code: string, redirectUri: string): Promise<User>
  /** Signs in with a token from elsewhere. Answers who is signed in then: still the current user when `mayReplace` says no. */
  loginWithToken(token: string, mayReplace: MayReplaceUser): Promise<User>
  /** Signs out of the store alone. People sign out through `useLogout`, which wipes their data too. */
  logout(): void
  /** Ends the session after the server refused it. */
  sessionExpired(): void
  retryAuthentication(): void
  setUser(user: User): void
  refreshMe(): Promise<void>
}

export interface AuthCallbacks {
  onLogin?: () => void
  onLogout?: () => void
  /** Without it `onLogout` is called for a lost session too. */
  onSessionExpired?: () => void
}

interface AuthStoreOptions extends AuthCallbacks {
  api: ApiClient
  storage: StorageAdapter
  /** The session rides on cookies instead of a stored token. */
  cookieAuth?: boolean
}

export type AuthStore = StoreApi<AuthState>

const signedOut = { user: null, isLoading: false, status: 'unauthenticated' } as const
const signedIn = (user: User) => ({ user, isLoading: false, status: 'authenticated', expired: false }) as const

export function createAuthStore(options: AuthStoreOptions): AuthStore {
  const { api, storage, onLogin, onLogout, onSessionExpired, cookieAuth = false } = options

  const keepToken = (token: string) => {
    storeSessionToken(storage, token)
    api.setToken(token)
  }
  const forgetToken = () => {
    removeSessionToken(storage)
    api.setToken(null)
  }

  /** Whether there is a session that can't be used just now: the keychain is locked, or it belongs to another server. */
  const hasUnusableSession = () => hasSessionToken(storage) && readSessionToken(storage) === null

  return createStore<AuthState>((set, get) => {
    /** After a start with an unusable session, the tabs of its person are still there. */
    let hasKeptTabs = false
    const tearDown = () => (onSessionExpired ?? onLogout)?.()

    const begin = (user: User): User => {
      if (hasKeptTabs && readDataOwner(storage) !== user.id) tearDown()
      hasKeptTabs = false
      onLogin?.()
      identifyUser(user)
      set(signedIn(user))
      return user
    }
    const signIn = async (answer: Promise<{ token: string; user: User }>): Promise<User> => {
      const { token, user } = await answer
      if (!cookieAuth) keepToken(token)
      return begin(user)
    }
    /** Who is signed in, even while the session check has not come to an answer yet. */
    const currentUser = async (): Promise<User | null> => {
      const stored = readSessionToken(storage)
      if (get().user || !stored) return get().user
      try {
        return await withinLimit(api.getMe({ token: stored }))
      } catch (error) {
        if (isUnauthorized(error)) return null
        throw error
      }
    }

    return {
      user: null,
      isLoading: true,
      status: 'authenticating',
      retryGeneration: 0,
      expired: false,

      sendCode: async (email) => {
        await api.sendCode(email)
      },
      verifyCode: (email, code) => signIn(api.verifyCode(email, code)),
      passwordLogin: (email, password) => signIn(api.passwordLogin(email, password)),
      loginWithGoogle: (code, redirectUri) => signIn(api.googleLogin(code, redirectUri)),
      loginWithDingTalk: (code, redirectUri) => signIn(api.dingtalkLogin(code, redirectUri)),

      async loginWithToken(token, mayReplace) {
        const next = await withinLimit(api.getMe({ token }))
        const current = await currentUser()
        if (current && current.id !== next.id) {
          if (!(await mayReplace(next, current))) return current
          get().logout()
          // The screens of the previous user must be gone before there is a user again, or they would go on with their data.
          await new Promise((resolve) => setTimeout(resolve))
        }
        keepToken(token)
        return begin(next)
      },

      logout() {
        if (cookieAuth) api.logout().catch(() => {})
        forgetToken()
        forgetDataOwner(storage)
        setCurrentWorkspace(null, null)
        resetAnalytics()
        onLogout?.()
        set({ ...signedOut, expired: false })
      },

      sessionExpired() {
        if (!cookieAuth && hasUnusableSession()) {
          // Nobody has refused this session, so the next start may find it again, with its tabs.
          api.setToken(null)
          if (get().status === 'unauthenticated') return
          hasKeptTabs = true
          set({ ...signedOut, expired: true })
          return
        }
        const expired = get().status === 'authenticated' || hasSessionToken(storage)
        forgetToken()
        if (get().status === 'unauthenticated') return
        if (!cookieAuth) setCurrentWorkspace(null, null)
        resetAnalytics()
        tearDown()
        set({ ...signedOut, expired })
      },

      retryAuthentication: () =>
        set(({ retryGeneration }) => ({
          isLoading: true,
          status: 'authenticating',
          retryGeneration: retryGeneration + 1,
        })),
      setUser: (user) => set(signedIn(user)),
      async refreshMe() {
        const before = get().user?.id
        const user = await api.getMe()
        // Whoever signed out or was replaced meanwhile stays so.
        if (get().user?.id === before) set(signedIn(user))
      },
    }
  })
}

export const identifyUser = ({ id, email, name }: User): void => identify(id, { email, name })

export const isUnauthorized = (error: unknown): boolean => error instanceof ApiError && error.status === 401

let registered: AuthStore | undefined

/** Makes it the store that `useAuthStore` reads. */
export function registerAuthStore(store: AuthStore): void {
  registered = store
}

function authStore(): AuthStore {
  if (!registered) throw new Error('The auth store is missing: initCore() comes first')
  return registered
}

/** Who is signed in: a hook for screens, `getState` and `subscribe` for all other code. */
export const useAuthStore = Object.assign(
  <Selected>(select: (state: AuthState) => Selected): Selected => useStore(authStore(), select),
  {
    getState: () => authStore().getState(),
    setState: (change: Partial<AuthState>) => authStore().setState(change),
    subscribe: (listener: Parameters<AuthStore['subscribe']>[0]) => authStore().subscribe(listener),
  },
)
