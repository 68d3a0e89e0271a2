import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react'
import { captureSignupSource } from '../analytics/signup-source.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { readSessionToken } from '../platform/session-token.ts'
import type { ClientIdentity, StorageAdapter } from '../types/client.ts'
import { useAuthStore } from './auth-store.ts'
import { claimClientSessionData, leaveClientSessionData } from './client-session-data.ts'
import { createConfigLoad } from './config-load.ts'
import { keepTrying, type Tries } from './keep-trying.ts'
import { checkSession } from './session-check.ts'

interface AuthInitializerProps {
  storage: StorageAdapter
  onLogin?: () => void
  cookieAuth?: boolean
  identity?: ClientIdentity
  children: ReactNode
}

/**
 * Loads the server's configuration, checks the stored session, and cleans up after a sign-out. Renders its children
 * immediately.
 */
export function AuthInitializer({ storage, onLogin, cookieAuth, identity, children }: AuthInitializerProps) {
  const queryClient = useQueryClient()
  const [loadConfig] = useState(createConfigLoad)
  const configTries = useRef<Tries>(null)
  const retryGeneration = useAuthStore((state) => state.retryGeneration)
  const appVersion = identity?.version
  /** Prevents a second cleanup for the same sign-out. */
  const hasCleanedUp = useRef(false)
  const callOnLogin = useEffectEvent(() => onLogin?.())

  useEffect(() => {
    const updateStoredData = () => {
      const { status, user } = useAuthStore.getState()
      if (status === 'authenticated' && user) {
        hasCleanedUp.current = false
        claimClientSessionData(user.id, storage)
      } else if (status === 'unauthenticated' && !hasCleanedUp.current) {
        hasCleanedUp.current = true
        leaveClientSessionData(queryClient, storage)
      }
    }
    updateStoredData()
    return useAuthStore.subscribe(updateStoredData)
  }, [queryClient, storage])

  useEffect(() => {
    captureSignupSource()
    const tries = keepTrying(() => loadConfig(appVersion))
    configTries.current = tries
    return tries.stop
  }, [loadConfig, appVersion])

  useEffect(() => {
    return checkSession({
      queryClient,
      storage,
      cookieAuth,
      onLogin: callOnLogin,
      onRecovered: () => configTries.current?.retryNow(),
    })
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- each generation starts the check anew
  }, [queryClient, storage, cookieAuth, retryGeneration])

  useEffect(() => {
    let refreshedAt = Date.now()
    const refreshUser = () => {
      const auth = useAuthStore.getState()
      // This window started with a locked keychain, and the person has signed in again in another one.
      if (!cookieAuth && auth.status === 'unauthenticated' && readSessionToken(storage)) auth.retryAuthentication()
      if (auth.status !== 'authenticated' || Date.now() - refreshedAt < withoutEvents.staleTime) return
      refreshedAt = Date.now()
      auth.refreshMe().catch(() => {}) // The known user stays until the window gets the focus again.
    }
    // The language, time zone or name may have been changed in another window, and there are no events for them.
    window.addEventListener('focus', refreshUser)
    return () => window.removeEventListener('focus', refreshUser)
  }, [storage, cookieAuth])

  return children
}
