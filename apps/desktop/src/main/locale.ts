import { app, BrowserWindow } from 'electron'
import { hear, push } from './page-door.ts'

let lastKnownSystemLocale = 'en'
let chosenInPage: string | undefined

export const getSystemLocale = (): string => app.getPreferredSystemLanguages()[0] ?? 'en'

/** The language that the pages speak; without one, native dialogs follow the system. */
export function setAppDialogLocale(locale: unknown): void {
  chosenInPage = typeof locale === 'string' ? locale.trim() || undefined : undefined
}

export const getEffectiveLocale = (): string => chosenInPage ?? getSystemLocale()

export function registerPageLocale(): void {
  hear('app:set-locale', setAppDialogLocale)
}

/** The system language now. Whoever notices first that it has changed tells all open windows. */
export function noteSystemLocale(): string {
  const locale = getSystemLocale()
  if (locale !== lastKnownSystemLocale) {
    lastKnownSystemLocale = locale
    for (const open of BrowserWindow.getAllWindows()) push(open, 'app:system-locale', locale)
  }
  return locale
}

/** No system tells of a changed language; whoever changed it was elsewhere, so a window that gains focus looks again. */
export function installLocaleRefresh(window: BrowserWindow): void {
  window.on('focus', noteSystemLocale)
}
