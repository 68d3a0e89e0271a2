import { createContext, use } from 'react'
import type { Locale } from './languages.ts'

/** Stores the chosen language, and knows the languages that the system prefers. */
export interface LocaleAdapter {
  getUserChoice(): string | null | undefined
  /** The languages that the system prefers, most preferred first. */
  getSystemPreferences(): string[]
  persist(locale: Locale): void
  /** Shows the window in the stored language, unless that would discard text that somebody is writing. */
  reload(): void
}

const LocaleAdapterContext = createContext<LocaleAdapter | null>(null)

export const LocaleAdapterProvider = LocaleAdapterContext.Provider

export const useLocaleAdapter = (): LocaleAdapter | null => use(LocaleAdapterContext)
