import { matchSupportedLocale, type Locale } from '@quorvel/core/i18n/languages.ts'
import { readStoredLocale } from './page-locale.ts'

/** Returns the language for the texts in `DESKTOP_EMERGENCY_COPY`. Works without any store. */
export function resolveDesktopEmergencyLocale(preferred?: Locale): Locale {
  if (preferred) return preferred
  const written = document.documentElement.lang
  const known =
    readStoredLocale() ||
    window.desktopAPI?.systemLocale ||
    // "en" is the default in index.html, so it doesn't tell the user's language.
    (written.toLowerCase() === 'en' ? '' : written) ||
    navigator.language ||
    written
  return matchSupportedLocale(known)
}
