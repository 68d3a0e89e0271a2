/*
 * Tests the theme dialog in a browser with the real client stores and two faked API calls, one for
 * the store's list and one for a theme's package. A test fills the stores, renders the row and the
 * button with `open`, and then works through the visible controls. The stores outlive a single
 * test, so they are reset after each one to keep installed themes and preferences from leaking
 * into the next.
 */
import '@quorvel/ui/styles.css'
import type { StoreTheme } from '@quorvel/core/api/endpoints/theme-store.ts'
import { useInstalledThemesStore as installed } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { DEFAULT_APPEARANCE } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore as appearance } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { configStore, resetConfigStore } from '@quorvel/core/config/config-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { writeZip } from '@quorvel/core/lib/zip/write-zip.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../../settings/settings.test-support.tsx'
import { StoreThemesRow } from '../store-themes-row.tsx'
import { ThemesButton } from './themes-button.tsx'

const theme = (id: string, fields: Partial<ThemeRecord> = {}): ThemeRecord => ({
  apiVersion: 1,
  id,
  name: id,
  css: '',
  ...fields,
})
/**
 * Version '2' is the default, so a store theme recorded as '1' has an update waiting.
 */
const offer = (id: string, fields: Partial<StoreTheme> = {}): StoreTheme => ({
  id,
  name: id,
  author: 'Ada',
  version: '2',
  description: '',
  downloads: 0,
  repo: `ada/${id}`,
  modes: [],
  screenshots: [],
  ...fields,
})
/**
 * Builds an actual zip archive, so installing has to unpack it and read its manifest. The version
 * is a parameter so that a test can make it differ from the offered one.
 */
const release = (id: string, version: string) =>
  writeZip([
    {
      path: 'manifest.json',
      data: new TextEncoder().encode(JSON.stringify({ apiVersion: 1, id, name: id, version })),
    },
    { path: 'theme.css', data: new Uint8Array() },
  ])

const listStoreThemes = vi.fn<() => Promise<StoreTheme[]>>()
const getStoreThemePackage = vi.fn<(id: string) => Promise<Uint8Array>>()

beforeEach(() => {
  configStore.setState({ themeStoreEnabled: true })
  listStoreThemes.mockReset()
  // The default package has the same version as `offer`, so installs succeed unless a test
  // replaces it.
  getStoreThemePackage.mockReset().mockImplementation((id) => Promise.resolve(release(id, '2')))
  useFakeApi({ listStoreThemes, getStoreThemePackage })
})
afterEach(() => {
  resetConfigStore()
  localStorage.clear()
  appearance.setState(DEFAULT_APPEARANCE)
  installed.setState({ themes: [], folders: {}, fromStore: {} })
})

/**
 * The toaster is needed because install errors and the undo button appear in toasts.
 */
const open = async () => {
  await render(
    openFen().inWindow(
      <>
        <StoreThemesRow />
        <ThemesButton />
        <Toaster />
      </>,
    ),
  )
}
/**
 * Reads the card headings in document order, so comparing the result also checks the sorting.
 */
const names = () =>
  page
    .getByRole('dialog')
    .getByRole('heading', { level: 3 })
    .elements()
    .map(({ textContent }) => textContent)
/**
 * Without `exact`, the name 'mine' would also match 'Mine of Ada', because names are otherwise
 * compared as substrings without regard to case.
 */
const card = (name: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name, exact: true }) })

it('shows what is installed beside what the store offers, and keeps each card in its place', async () => {
  listStoreThemes.mockResolvedValue([
    offer('dusk', { downloads: 5 }),
    offer('pop', { downloads: 4 }),
    offer('mine', { downloads: 9, name: 'Mine of Ada' }),
    offer('new'),
  ])
  // 'mine' is installed but missing from `fromStore`, so the offer with the same ID counts as
  // another theme and both get a card. 'dusk' came from the store and gets a single card.
  installed.setState({ themes: [theme('mine'), theme('dusk', { version: '1' })], fromStore: { dusk: '1' } })
  await open()
  await page.getByRole('button', { name: 'Manage themes' }).click()
  // The downloads are 9, 5 and 4, then twice 0: a local theme counts as 0, and ties keep the order
  // in which the themes were first seen.
  await expect.poll(names).toEqual(['Mine of Ada', 'dusk', 'pop', 'mine', 'new'])
  await expect.element(card('pop')).toHaveTextContent('Another theme has this ID')
  await expect.element(card('Mine of Ada')).toHaveTextContent('Another theme has this ID')

  await card('new').getByRole('button', { name: 'Install' }).click()
  await expect.element(card('new').getByRole('button', { name: 'In use' })).toBeDisabled()
  expect(appearance.getState().theme).toBe('new')
  await card('dusk').getByRole('button', { name: 'Update to 2' }).click()
  await expect.poll(() => installed.getState().fromStore).toEqual({ new: '2', dusk: '2' })
  // Nothing has moved although 'new' is now installed, and updating 'dusk' hasn't selected it the
  // way installing 'new' did.
  expect([names(), appearance.getState().theme]).toEqual([['Mine of Ada', 'dusk', 'pop', 'mine', 'new'], 'new'])

  await page.getByRole('switch', { name: 'Installed only' }).click()
  await expect.poll(names).toEqual(['dusk', 'mine', 'new'])
  await page.getByRole('searchbox').fill('ADA')
  // The search ignores case and covers authors, so 'ADA' finds the two themes by Ada. The local
  // 'mine' has no author and drops out.
  await expect.poll(names).toEqual(['dusk', 'new'])
})

it('gives a removed theme back', async () => {
  configStore.setState({ themeStoreEnabled: false })
  // An entry in `folders` makes 'shared' a theme from the folder, which can't be removed here.
  installed.setState({ themes: [theme('mine'), theme('shared')], folders: { shared: 'shared' } })
  await open()
  await page.getByRole('button', { name: 'Manage themes' }).click()
  await expect.element(card('shared').getByRole('button', { name: 'Remove' })).not.toBeInTheDocument()
  await card('mine').getByRole('button', { name: 'Remove' }).click()
  await expect.poll(names).toEqual(['shared'])
  await page.getByRole('button', { name: 'Undo' }).click()
  // 'mine' returns in front of 'shared' because the dialog remembers its position after the
  // removal.
  await expect.poll(names).toEqual(['mine', 'shared'])
  expect(listStoreThemes).not.toHaveBeenCalled()
})

it('says that the store can’t be reached, and tries again', async () => {
  // Only the first call fails, so an automatic second attempt would succeed and the alert would
  // not appear.
  listStoreThemes.mockRejectedValueOnce(new Error('down')).mockResolvedValue([offer('new')])
  installed.setState({ themes: [theme('mine')] })
  await open()
  await page.getByRole('button', { name: 'Manage themes' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not load the theme store')
  expect(names()).toEqual(['mine'])
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(names).toEqual(['mine', 'new'])
})

it('updates one theme after another, each for itself, and asks the store only when told to', async () => {
  installed.setState({
    themes: ['a', 'b'].map((id) => theme(id, { version: '1' })),
    fromStore: { a: '1', b: '1' },
  })
  // The first check finds the installed versions, and later ones find version 2 of both themes.
  listStoreThemes.mockResolvedValueOnce([offer('a', { version: '1' }), offer('b', { version: '1' })])
  listStoreThemes.mockResolvedValue([offer('a'), offer('b')])
  // The package of 'a' names a version other than the offered one and is refused. 'b' must be
  // updated all the same.
  getStoreThemePackage.mockImplementation((id) => Promise.resolve(release(id, id === 'a' ? 'wrong' : '2')))
  await open()
  const check = page.getByRole('button', { name: 'Check for updates' })
  await expect.element(check).toBeVisible()
  expect(listStoreThemes).not.toHaveBeenCalled()
  await check.click()
  await expect.element(page.getByText('All themes are up to date')).toBeVisible()
  await check.click()
  await page.getByRole('button', { name: 'Update 2 themes' }).click()
  await expect.element(page.getByText('The release is version wrong, not 2')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Update 1 theme' })).toBeEnabled()
  expect(installed.getState().fromStore).toEqual({ a: '1', b: '2' })
})
