import { useEffect } from 'react'
import { useAuthStore } from '../auth/auth-store.ts'
import { useT } from '../lib/use-t.ts'
import { isSupportedLocale } from './languages.ts'
import { useLocaleAdapter, type LocaleAdapter } from './locale-adapter.ts'

/** Stores the account's language as the user's choice. Returns true if the window must reload to apply it. */
export function adoptUserLocale(
  wanted: string | null | undefined,
  current: string | undefined,
  adapter: LocaleAdapter,
): boolean {
  if (!isSupportedLocale(wanted) || wanted === current) return false
  adapter.persist(wanted)
  // If the storage is full, the choice isn't saved and a reload would repeat forever.
  return adapter.getUserChoice() === wanted
}

/** Switches the interface to the language of the signed-in account. Renders nothing. */
export function UserLocaleSync(): null {
  const adapter = useLocaleAdapter()
  const language = useAuthStore((state) => state.user?.language)
  const current = useT().i18n.language

  useEffect(() => {
    if (adapter && adoptUserLocale(language, current, adapter)) adapter.reload()
  }, [adapter, language, current])
  return null
}
