import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { createDesktopLocaleAdapter, pickLocale } from './root/page-locale.ts'

// A script of its own, which runs while the browser still reads the large ones. Whatever it imports delays it: keep that little.

export const localeAdapter = createDesktopLocaleAdapter(window.desktopAPI?.systemLocale ?? '')
export const locale = pickLocale(localeAdapter)
export const loadingTexts = loadTexts(locale)
loadingTexts.catch(() => {}) // the entry says so, once it runs

// Without its font a text is laid out twice, and the system is asked for every font that could stand in.
const tokens = getComputedStyle(document.documentElement)
for (const font of ['--font-ui', '--font-mono'])
  document.fonts.load(`1em ${tokens.getPropertyValue(font)}`).catch(() => {})
