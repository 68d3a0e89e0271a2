import { match } from '@formatjs/intl-localematcher'
import { SUPPORTED_LOCALES, type Locale } from '@quorvel/core/i18n/languages.ts'
import type { LocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'
import { hasUnsavedText } from '@quorvel/ui/lib/typed-text.ts'

const LOCALE_KEY = 'quorvel-locale'

export const readStoredLocale = (): string | null => {
  try {
    return localStorage.getItem(LOCALE_KEY)
  } catch {
    return null
  }
}

/** If localStorage is unavailable, the system language is used. */
export const createDesktopLocaleAdapter = (systemLocale: string): LocaleAdapter => ({
  getUserChoice: readStoredLocale,
  getSystemPreferences: () => (systemLocale ? [systemLocale] : []),
  persist(locale) {
    try {
      localStorage.setItem(LOCALE_KEY, locale)
    } catch {
      // The choice applies until the window is reloaded.
    }
  },
  reload() {
    if (!hasUnsavedText('window')) window.location.reload()
  },
})

/** Returns the supported language that best matches the candidates, which are in order of preference. */
export function matchLocale(candidates: readonly string[]): Locale {
  if (candidates.length === 0) return 'en'
  try {
    return match(candidates, SUPPORTED_LOCALES, 'en') as Locale
  } catch {
    return 'en' // invalid language tag
  }
}

/** Returns the language in which the page starts. */
export function pickLocale(adapter: LocaleAdapter): Locale {
  const choice = adapter.getUserChoice()
  return matchLocale(choice ? [choice] : adapter.getSystemPreferences())
}

/** The document's `lang` attribute for each locale. Browsers use it to choose fonts and hyphenation. */
export const HTML_LANG: Record<Locale, string> = {
  en: 'en',
  'zh-Hans': 'zh-CN',
  'zh-Hant': 'zh-TW',
  ko: 'ko-KR',
  ja: 'ja-JP',
  fr: 'fr-FR',
  es: 'es',
  ru: 'ru',
}
