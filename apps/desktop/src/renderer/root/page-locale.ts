import { match } from '@formatjs/intl-localematcher'
import { SUPPORTED_LOCALES, type Locale } from '@quorvel/core/i18n/languages.ts'
import type { LocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'

const LOCALE_KEY = 'quorvel-locale'

export const readStoredLocale = (): string | null => {
  try {
    return localStorage.getItem(LOCALE_KEY)
  } catch {
    return null
  }
}

/** A storage that refuses to work reads as one that holds nothing: the system's language decides then. */
export const createDesktopLocaleAdapter = (systemLocale: string): LocaleAdapter => ({
  getUserChoice: readStoredLocale,
  getSystemPreferences: () => (systemLocale ? [systemLocale] : []),
  persist(locale) {
    try {
      localStorage.setItem(LOCALE_KEY, locale)
    } catch {
      // Nothing depends on it but the next start.
    }
  },
})

/** The best of our languages for what somebody reads, the most wanted first. */
export function matchLocale(candidates: readonly string[]): Locale {
  if (candidates.length === 0) return 'en'
  try {
    return match(candidates, SUPPORTED_LOCALES, 'en') as Locale
  } catch {
    return 'en' // a tag that is none
  }
}

/** The language in which the page starts. */
export function pickLocale(adapter: LocaleAdapter): Locale {
  const choice = adapter.getUserChoice()
  return matchLocale(choice ? [choice] : adapter.getSystemPreferences())
}

/** What the document calls each language, so that the browser picks its fonts and hyphens. */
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
