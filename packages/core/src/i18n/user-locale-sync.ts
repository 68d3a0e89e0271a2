import { useEffect } from 'react'
import { useAuthStore } from '../auth/auth-store.ts'
import { useT } from '../lib/use-t.ts'
import { isSupportedLocale } from './languages.ts'
import { useLocaleAdapter, type LocaleAdapter } from './locale-adapter.ts'

/** Takes over the language that the account is set to. True when the window must load again to speak it. */
export function adoptUserLocale(
  wanted: string | null | undefined,
  spoken: string | undefined,
  adapter: LocaleAdapter,
): boolean {
  if (!isSupportedLocale(wanted) || wanted === spoken) return false
  adapter.persist(wanted)
  // A full storage keeps nothing, and the window would load again for ever.
  return adapter.getUserChoice() === wanted
}

/** Brings the interface to the language of the signed-in account. Draws nothing. */
export function UserLocaleSync(): null {
  const adapter = useLocaleAdapter()
  const language = useAuthStore((state) => state.user?.language)
  const spoken = useT().i18n.language

  useEffect(() => {
    if (adapter && adoptUserLocale(language, spoken, adapter)) window.location.reload()
  }, [adapter, language, spoken])
  return null
}
