import type { Locale } from '@quorvel/core/i18n/languages.ts'
import { readStoredLocale } from './page-locale.ts'

const others = ['ja', 'ko', 'fr', 'es', 'ru'] as const

/** Reads any spelling of a language tag, and never fails: it chooses the words of the crash screen. */
export function matchSupportedLocale(raw: string): Locale {
  const [language, ...rest] = raw.trim().toLowerCase().split(/[_-]+/).filter(Boolean)
  if (language === 'zh') return rest.some((part) => ['hant', 'tw', 'hk', 'mo'].includes(part)) ? 'zh-Hant' : 'zh-Hans'
  return others.find((locale) => locale === language) ?? 'en'
}

/** The language of the texts that must show when nothing else works. */
export function resolveDesktopEmergencyLocale(preferred?: Locale): Locale {
  if (preferred) return preferred
  const written = document.documentElement.lang
  const known =
    readStoredLocale() ||
    window.desktopAPI?.systemLocale ||
    // Every document begins as English, so that says nothing.
    (written.toLowerCase() === 'en' ? '' : written) ||
    navigator.language ||
    written
  return matchSupportedLocale(known)
}
