import { app, type BrowserWindow } from 'electron'
import { hear, broadcast } from './page-door.ts'

let lastKnownSystemLocale = 'en'
let chosenInPage: string | undefined

export const getSystemLocale = (): string => app.getPreferredSystemLanguages()[0] ?? 'en'

/** Sets the language of native dialogs to that of the pages. Without one, they use the system language. */
export function setAppDialogLocale(locale: unknown): void {
  chosenInPage = typeof locale === 'string' ? locale.trim() || undefined : undefined
}

export const getEffectiveLocale = (): string => chosenInPage ?? getSystemLocale()

export function registerPageLocale(): void {
  hear('locale:set', setAppDialogLocale)
}

/** Returns the system language. If it has changed since the last call, all open windows are notified. */
export function noteSystemLocale(): string {
  const locale = getSystemLocale()
  if (locale !== lastKnownSystemLocale) {
    lastKnownSystemLocale = locale
    broadcast('locale:system-changed', locale)
  }
  return locale
}

/**
 * The system sends no event when its language changes. Users change it outside the application, so each window
 * checks on focus.
 */
export function installLocaleRefresh(window: BrowserWindow): void {
  window.on('focus', noteSystemLocale)
}
