import type { BrowserWindow } from 'electron'
import { beforeEach, expect, it, vi } from 'vitest'
import { installLocaleRefresh, noteSystemLocale } from './locale.ts'

const far = vi.hoisted(() => ({ language: '', told: [] as string[] }))
vi.mock('./page-door.ts', () => ({
  hear() {},
  broadcast: (_channel: string, locale: string) => far.told.push(locale),
}))
vi.mock('electron', () => ({ app: { getPreferredSystemLanguages: () => [far.language] } }))

beforeEach(() => {
  far.language = 'en'
  noteSystemLocale()
  far.told = []
})

it.each([
  { when: 'a window gains focus', notice: (focus: () => void) => focus() },
  { when: 'a new window opens first', notice: (focus: () => void) => [noteSystemLocale(), focus()] },
])('all windows hear once of a new system language when $when', ({ notice }) => {
  let focus = () => {}
  installLocaleRefresh({ on: (_event: string, listener: () => void) => (focus = listener) } as unknown as BrowserWindow)
  focus()
  expect(far.told).toEqual([])
  far.language = 'fr'
  notice(focus)
  expect(far.told).toEqual(['fr'])
})
