import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { createDesktopLocaleAdapter, pickLocale } from './root/page-locale.ts'

// A separate script that runs while the browser still parses the larger ones. Keep its imports small, because they
// delay it.

export const localeAdapter = createDesktopLocaleAdapter(window.desktopAPI?.systemLocale ?? '')
export const locale = pickLocale(localeAdapter)
export const loadingTexts = loadTexts(locale)
loadingTexts.catch(() => {}) // main.tsx awaits the same promise and handles the error

// Starts loading the fonts early. Otherwise text would be laid out twice, and the system searched for fallback fonts.
const tokens = getComputedStyle(document.documentElement)
for (const font of ['--font-ui', '--font-mono'])
  document.fonts.load(`1em ${tokens.getPropertyValue(font)}`).catch(() => {})
