import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { isSupportedLocale, SUPPORTED_LOCALES, type Locale } from '@quorvel/core/i18n/languages.ts'
import { useLocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { toast } from 'sonner'

/** How long to show the error message before the page reloads, if the language couldn't be saved in the account. */
const RELOAD_DELAY_MS = 2500

/** Returns the available languages, each with its own name, and a function to change the language. */
export function useLanguageSwitch() {
  const { t } = useT('settings')
  const adapter = useLocaleAdapter()
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const spoken = useLocale()
  const currentLocale: Locale = isSupportedLocale(spoken) ? spoken : 'en'
  const names: Record<Locale, string> = {
    en: t(($) => $.preferences.language.english),
    'zh-Hans': t(($) => $.preferences.language.chinese),
    'zh-Hant': t(($) => $.preferences.language.chinese_traditional),
    ko: t(($) => $.preferences.language.korean),
    ja: t(($) => $.preferences.language.japanese),
    fr: t(($) => $.preferences.language.french),
    es: t(($) => $.preferences.language.spanish),
    ru: t(($) => $.preferences.language.russian),
  }

  const switchTo = async (next: Locale): Promise<void> => {
    adapter?.persist(next)
    try {
      if (isSignedIn) await api.updateMe({ language: next })
      window.location.reload()
    } catch {
      toast.warning(t(($) => $.preferences.language.sync_failed))
      setTimeout(() => window.location.reload(), RELOAD_DELAY_MS)
    }
  }
  /** Saves the language and reloads the page, so that it applies everywhere. Asks first if that discards text. */
  const changeLanguage = (next: Locale): void => {
    const change = () => void switchTo(next)
    if (next !== currentLocale && !askBeforeDiscarding(change, 'window')) change()
  }
  return { options: SUPPORTED_LOCALES.map((value) => ({ value, label: names[value] })), currentLocale, changeLanguage }
}
