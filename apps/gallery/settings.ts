import { DEFAULT_THEME_ID } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import { isSupportedLocale, type Locale } from '@quorvel/core/i18n/languages.ts'
import { createContext, use } from 'react'
import { wordsOf, type Words } from './words.ts'

export interface Settings {
  locale: Locale
  /** In pixels. The default is 14. */
  textSize: number
  /** The id of a built-in theme. */
  theme: string
}

/**
 * Reads the settings from the URL, so that a link can reproduce the gallery's state: `?locale=ru&text=16&theme=pop`.
 */
export function readSettings(): Settings {
  const query = new URLSearchParams(location.search)
  const locale = query.get('locale')
  return {
    locale: isSupportedLocale(locale) ? locale : 'en',
    textSize: Number(query.get('text')) || 14,
    theme: query.get('theme') ?? DEFAULT_THEME_ID,
  }
}

export function keepSettings({ locale, textSize, theme }: Settings): void {
  history.replaceState(null, '', `?${new URLSearchParams({ locale, text: String(textSize), theme })}`)
}

export const WordsContext = createContext<Words>(wordsOf('en'))
export const useWords = (): Words => use(WordsContext)
