/*
 * Checks the choice of the start language, the reaction to a new system language and the order of
 * the teardown. The tested functions receive their adapter or teardown object as a parameter, so
 * plain objects replace localStorage and the desktop bridge.
 */
import { expect, it, vi } from 'vitest'
import { matchLocale, pickLocale } from './page-locale.ts'
import { tearDownOnLogout, tearDownOnSessionExpiry } from './session-teardown.ts'
import { localeAfterSystemChange } from './use-page-locale.ts'

const adapter = (choice: string | null, ...system: string[]) => ({
  getUserChoice: () => choice,
  getSystemPreferences: () => system,
  persist: () => {},
  reload: () => {},
})

it('starts in the language that was chosen, else in the best one for the system', () => {
  expect(pickLocale(adapter('ru', 'ja-JP'))).toBe('ru')
  expect(pickLocale(adapter(null, 'zh-HK'))).toBe('zh-Hant')
  // An empty list returns early, while an invalid tag makes the matcher throw. Both end at "en".
  expect([matchLocale([]), matchLocale(['no tag!'])]).toEqual(['en', 'en'])
})

it('follows the system to another language unless the person chose one', () => {
  expect(localeAfterSystemChange(adapter('fr'), 'fr', 'ja-JP')).toBeUndefined()
  // "en-GB" matches the supported "en", which is already current, so nothing changes.
  expect(localeAfterSystemChange(adapter(null), 'en', 'en-GB')).toBeUndefined()
  expect(localeAfterSystemChange(adapter(null), 'en', 'ja-JP')).toBe('ja')
})

it('stops the daemon after a sign-out, even when it refuses, and leaves it alone after a lost session', async () => {
  const done: string[] = []
  const note = (name: string) =>
    vi.fn<(...values: unknown[]) => void>((...values) => void done.push([name, ...values].join(' ')))
  const teardown = {
    reportAuthSession: note('report'),
    resetTabs: note('tabs'),
    closeOverlay: note('overlay'),
    // The rejection proves that `stopDaemon` still runs after a failed step.
    clearDaemonToken: () => Promise.reject(new Error('no daemon')),
    stopDaemon: async () => void done.push('stop'),
  }
  tearDownOnSessionExpiry(teardown)
  // "report " ends in a space because `join` turns `null` into an empty string.
  expect(done).toEqual(['report ', 'tabs', 'overlay'])
  await tearDownOnLogout(teardown)
  expect(done.slice(3)).toEqual(['report ', 'tabs', 'overlay', 'stop'])
})
