import { QueryClientProvider } from '@tanstack/react-query'
import type { Resource } from 'i18next'
import { useEffect, useState, type ReactNode } from 'react'
import { AuthInitializer } from '../auth/auth-initializer.tsx'
import { watchSessionActivity } from '../auth/session-renewal.ts'
import { installFreezeWatchdog } from '../diagnostics/freeze-watchdog.ts'
import { I18nProvider } from '../i18n/i18n-provider.tsx'
import { LocaleAdapterProvider, type LocaleAdapter } from '../i18n/locale-adapter.ts'
import { UserLocaleSync } from '../i18n/user-locale-sync.ts'
import { WSProvider } from '../realtime/provider.tsx'
import type { OnToast } from '../realtime/sync.ts'
import type { StorageAdapter } from '../types/client.ts'
import { initCore, type Core, type CoreOptions } from './init-core.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { defaultStorage } from '../platform/storage.ts'

export interface CoreProviderProps extends Partial<CoreOptions> {
  wsUrl?: string
  locale?: string
  /** Texts by language and namespace, as returned by `loadTexts`. */
  resources?: Resource
  localeAdapter?: LocaleAdapter
  /** Switches the interface to the account's language. */
  syncUserLocale?: boolean
  /** Shows a message, for example why a workspace has disappeared or that the user has joined one. */
  onToast?: OnToast
  children: ReactNode
}

const noTexts: Resource = {}

/** Provides everything that the page's components need: the API client, stores, query cache and translations. */
export function CoreProvider({ apiBaseUrl = '', storage = defaultStorage, ...props }: CoreProviderProps) {
  // Called during render, so that components can use the client and stores in their first render.
  const core = initCore({ apiBaseUrl, storage, ...props })
  // The key remounts the tree when the server changes, because all data of the old one is invalid.
  return <CoreTree key={core.key} core={core} storage={storage} {...props} />
}

interface CoreTreeProps extends Omit<CoreProviderProps, 'apiBaseUrl'> {
  core: Core
  storage: StorageAdapter
}

function CoreTree({
  core: { authStore, sessionRenewal },
  storage,
  wsUrl = 'ws://localhost:8080/ws',
  locale = 'en',
  resources = noTexts,
  localeAdapter,
  syncUserLocale = true,
  cookieAuth,
  identity,
  onLogin,
  onToast,
  children,
}: CoreTreeProps) {
  const [queryClient] = useState(createQueryClient)

  useEffect(installFreezeWatchdog, [])
  useEffect(() => {
    if (!sessionRenewal) return undefined
    const unsubscribe = authStore.subscribe(sessionRenewal.maybeRenew)
    const stopWatching = watchSessionActivity(sessionRenewal)
    sessionRenewal.maybeRenew()
    return () => {
      unsubscribe()
      stopWatching()
    }
  }, [authStore, sessionRenewal])

  const session = (
    <QueryClientProvider client={queryClient}>
      <AuthInitializer onLogin={onLogin} storage={storage} cookieAuth={cookieAuth} identity={identity}>
        <WSProvider
          wsUrl={wsUrl}
          authStore={authStore}
          storage={storage}
          cookieAuth={cookieAuth}
          identity={identity}
          onToast={onToast}
        >
          {children}
        </WSProvider>
      </AuthInitializer>
    </QueryClientProvider>
  )
  return (
    <I18nProvider locale={locale} resources={resources}>
      {localeAdapter ? (
        <LocaleAdapterProvider value={localeAdapter}>
          {syncUserLocale && <UserLocaleSync />}
          {session}
        </LocaleAdapterProvider>
      ) : (
        session
      )}
    </I18nProvider>
  )
}
