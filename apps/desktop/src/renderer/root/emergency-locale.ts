import { matchSupportedLocale, type Locale } from '@quorvel/core/i18n/languages.ts'
import { readStoredLocale } from './page-locale.ts'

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
