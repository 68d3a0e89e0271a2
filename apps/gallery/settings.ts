import { isSupportedLocale, type Locale } from '@quorvel/core/i18n/languages.ts'
import { createContext, use } from 'react'
import { wordsOf, type Words } from './words.ts'

export interface Settings {
  locale: Locale
  /** In pixels; 14 is the usual one. */
  textSize: number
}

/** Kept in the address, so that a state of the gallery can be sent to somebody: `?locale=ru&text=16`. */
export function readSettings(): Settings {
  const query = new URLSearchParams(location.search)
  const locale = query.get('locale')
  return { locale: isSupportedLocale(locale) ? locale : 'en', textSize: Number(query.get('text')) || 14 }
}

export function keepSettings({ locale, textSize }: Settings): void {
  history.replaceState(null, '', `?${new URLSearchParams({ locale, text: String(textSize) })}`)
}

export const WordsContext = createContext<Words>(wordsOf('en'))
export const useWords = (): Words => use(WordsContext)
