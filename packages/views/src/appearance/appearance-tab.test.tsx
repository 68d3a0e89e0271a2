/*
 * These tests drive the appearance settings as a user would and then compare the page with the
 * stores behind it. A test usually fills the stores or stubs a browser function, renders the whole
 * tab with openTab, and reads the result through getState. Two tests render something smaller
 * instead: the colour section at a fixed width, and a list of attachments. The stores belong to
 * their modules and outlive a rendered page, so the afterEach hook has to restore them, or one
 * test's theme would still be active in the next.
 */
import '@quorvel/ui/styles.css'
import { useThemeSafeMode } from '@quorvel/core/appearance/active-theme.ts'
import { useInstalledThemesStore as installed } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useThemeFolderStatus } from '@quorvel/core/appearance/installed/theme-folder-status.ts'
import { DEFAULT_APPEARANCE } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore as appearance } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import type { ThemeOption, ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { writeZip } from '@quorvel/core/lib/zip/write-zip.ts'
import russian from '@quorvel/core/locales/ru.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { AttachmentList } from '../issues/timeline/thread/attachment-list.tsx'
import { openFen } from '../settings/settings.test-support.tsx'
import { AppearanceTab } from './appearance-tab.tsx'
import { ColorSection } from './color-section.tsx'

/**
 * Builds a small valid record whose name equals its id. The given fields are spread last, so they
 * override the defaults.
 */
const theme = (id: string, fields: Partial<ThemeRecord> = {}): ThemeRecord => ({
  apiVersion: 1,
  id,
  name: id,
  css: '',
  ...fields,
})

/**
 * The fake API is set up before rendering, so that components already find it on their first
 * render. Store contents that the first render should show must be set before this call.
 */
const openTab = async () => {
  useFakeApi({})
  await render(
    openFen().inWindow(
      <>
        <AppearanceTab />
        <Toaster />
      </>,
    ),
  )
}

// Mocks are restored first. If a test fails while its setItem mock still throws, the stores below
// would otherwise be reset with that mock in place. The setState calls merge their values into the
// state, so the stores keep their actions.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  localStorage.clear()
  appearance.setState(DEFAULT_APPEARANCE)
  installed.setState({ themes: [], folders: {}, fromStore: {} })
  useThemeSafeMode.getState().exit()
  useThemeFolderStatus.setState({ problems: [] })
})

it('writes each choice at once, and resets them all', async () => {
  await openTab()
  const reset = page.getByRole('button', { name: 'Reset' })
  await expect.element(reset).toBeDisabled()

  // Both sliders have the same accessible name, so only their position tells them apart: the
  // interface comes first, then the content.
  const [interfaceSize, contentSize] = [0, 1].map((index) => page.getByRole('slider', { name: 'Text size' }).nth(index))
  const follow = page.getByRole('switch', { name: 'Same size as interface' })
  interfaceSize!.element().focus()
  await userEvent.keyboard('{ArrowRight}{ArrowRight}')
  // Two key presses bring the interface to 16. The content slider shows 16 too, but its stored
  // value remains 'ui', which means that it follows the interface and has no number of its own.
  await expect.element(contentSize!).toHaveAttribute('aria-valuenow', '16')
  expect(appearance.getState()).toMatchObject({ fontSize: 16, contentSize: 'ui' })
  // Once the switch is off, the content size starts from the 16 it was showing. One key press
  // therefore gives 17, and the interface stays at 16.
  await follow.click()
  contentSize!.element().focus()
  await userEvent.keyboard('{ArrowRight}')
  await page.getByRole('button', { name: 'Roomy' }).click()
  expect(appearance.getState()).toMatchObject({ fontSize: 16, contentSize: 17, density: 'roomy' })

  await reset.click()
  await expect.element(reset).toBeDisabled()
  await expect.element(follow).toBeChecked()
  // A partial match is needed because the state also contains the store's actions, which the
  // defaults don't have.
  expect(appearance.getState()).toMatchObject(DEFAULT_APPEARANCE)
})

it.each([450, 580])('shows the names of the colour modes whole in a column of %d pixels', async (width) => {
  useFakeApi({})
  await render(
    openFen().inWindow(
      <I18nProvider locale="ru" resources={{ ru: russian }}>
        <div style={{ width }}>
          <ColorSection />
        </div>
      </I18nProvider>,
    ),
  )
  // The text content stays complete even if the label is visibly cut off, so the overflow is
  // measured as well. The scroll width minus the client width is the number of hidden pixels, and
  // 0 means that the whole name fits.
  const names = page.getByRole('group', { name: 'Светлый или тёмный' }).element().querySelectorAll('button > span')
  expect([...names].map((name) => [name.textContent, name.scrollWidth - name.clientWidth])).toEqual([
    ['Светлый', 0],
    ['Тёмный', 0],
    ['Системный', 0],
  ])
})

it('names the theme’s own face where the default choice leaves it in force', async () => {
  // The theme sets --font-ui and the preferences choose no interface font, so the first picker has
  // to name the theme as the source of the font.
  installed.setState({ themes: [theme('dusk', { css: '.theme-light, .theme-dark { --font-ui: Georgia }' })] })
  appearance.setState({ theme: 'dusk', uiCjkFont: 'local:Kai' })
  await openTab()
  // Without the exact match, pickers whose names merely contain "Font" would also be counted, and
  // the positions would shift.
  const [ui, content] = [0, 1].map((index) => page.getByRole('combobox', { name: 'Font', exact: true }).nth(index))
  await expect.element(ui!).toHaveTextContent('Font of the theme')
  await expect.element(content!).toHaveTextContent('Same as interface')
  await expect
    .element(page.getByRole('combobox', { name: 'Chinese, Japanese and Korean' }).first())
    .toHaveTextContent('Kai')
})

/**
 * Covers a number with limits, a heading that has no value, a text, and a colour with separate
 * defaults for light and dark.
 */
const options: ThemeOption[] = [
  { id: 'gap', label: 'Gap', type: 'number', default: 4, min: 0, max: 10 },
  { id: 'shapes', label: 'Shapes', type: 'heading' },
  { id: 'mark', label: 'Mark', type: 'text', default: 'red' },
  { id: 'ink', label: 'Ink', type: 'color', default: { light: '#abc', dark: '#11223344' } },
]

it('takes for an option what fits it, and shows the value in force', async () => {
  installed.setState({ themes: [theme('dusk', { options })] })
  // The entry for the other theme is there to show at the end that a reset only affects the active
  // theme.
  appearance.setState({ theme: 'dusk', themeOptions: { pop: { frame: 'ink' } } })
  await openTab()
  const chosen = () => appearance.getState().themeOptions['dusk']
  const gap = page.getByRole('spinbutton', { name: 'Gap' })
  const mark = page.getByRole('textbox', { name: 'Mark' })
  await gap.fill('50')
  await userEvent.keyboard('{Enter}')
  expect(chosen()).toBeUndefined()
  await mark.fill('url(x)')
  await expect.element(gap).toHaveValue(10)
  // A text containing url() isn't accepted, so the field returns to the default, red.
  await userEvent.keyboard('{Enter}')
  await expect.element(mark).toHaveValue('red')
  // An emptied number field doesn't count as a choice: after focus moves on, it shows the value in
  // force again. The text is stored without its outer spaces, so ' blue ' becomes 'blue'.
  await gap.fill('')
  await mark.fill(' blue ')
  await userEvent.keyboard('{Enter}')
  await expect.element(gap).toHaveValue(10)
  expect(chosen()).toEqual({ gap: 50, mark: 'blue' })
  // A colour input only holds six hex digits. The short #abc is therefore expanded to #aabbcc, and
  // #11223344 loses its last two digits, the opacity.
  await expect.element(page.getByLabelText('Ink (Light)')).toHaveValue('#aabbcc')
  await expect.element(page.getByLabelText('Ink (Dark)')).toHaveValue('#112233')

  // The search is limited to the region because the tab's heading has a button called Reset too.
  // Afterwards the entry for dusk is gone, while the one for pop is untouched.
  await page.getByRole('region', { name: 'Theme options' }).getByRole('button', { name: 'Reset' }).click()
  await expect.element(mark).toHaveValue('red')
  expect(appearance.getState().themeOptions).toEqual({ pop: { frame: 'ink' } })
})

/**
 * Packs a theme into a zip file in memory. The manifest is written exactly as given, so a test can
 * also pack an invalid one.
 */
const packed = (manifest: object, css = '') => {
  const encode = (text: string) => new TextEncoder().encode(text)
  return new File(
    [
      writeZip([
        { path: 'manifest.json', data: encode(JSON.stringify(manifest)) },
        { path: 'theme.css', data: encode(css) },
      ]),
    ],
    'theme.zip',
  )
}

it('installs a picked theme only after a yes, and changes nothing when the storage is full', async () => {
  installed.setState({ themes: [theme('dusk', { version: '1' })] })
  await openTab()
  const picker = page.getByLabelText('From a .zip file…')
  const pick = (file: File) => userEvent.upload(picker.element(), file)
  const dusk = packed({ apiVersion: 1, id: 'dusk', name: 'Dusk', version: '2', author: 'Ada' })
  const confirm = page.getByRole('button', { name: 'Install theme' })

  await pick(dusk)
  await expect.element(page.getByText('2, replaces 1')).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(installed.getState().themes[0]?.version).toBe('1')

  // Makes every write to the storage fail in the way a browser reports a full quota.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await pick(dusk)
  await confirm.click()
  await expect.element(page.getByText(/no room left for themes/)).toBeVisible()
  full.mockRestore()
  // A failed installation must leave both parts alone: the installed record is still version 1,
  // and the selected theme is still the default.
  expect([installed.getState().themes[0]?.version, appearance.getState().theme]).toEqual(['1', 'default'])
  await page.getByRole('button', { name: 'Close' }).click()

  // The same file is picked again, now with working storage. This shows that the earlier failure
  // doesn't block a later attempt.
  await pick(dusk)
  await confirm.click()
  await expect.poll(() => appearance.getState().theme).toBe('dusk')
  expect(installed.getState().themes[0]?.version).toBe('2')
})

it('lists what is wrong with a picked theme, however much that is', async () => {
  await openTab()
  // Each of the 30,000 lines contains a forbidden url, and the manifest adds an unsupported
  // apiVersion. The page must show faults of both kinds but keep the list below 100 items.
  const css = 'a{b:url (x)}\n'.repeat(30_000)
  await userEvent.upload(
    page.getByLabelText('From a .zip file…').element(),
    packed({ apiVersion: 2, id: 'dusk', name: 'Dusk' }, css),
  )
  await expect.element(page.getByText('apiVersion must be 1')).toBeVisible()
  await expect.element(page.getByText('theme.css line 2: url is not allowed', { exact: true })).toBeVisible()
  expect(page.getByRole('listitem').elements().length).toBeLessThan(100)
})

it('names the faults of the themes folder, however many they are', async () => {
  // All faults belong to one folder, so a limit on the number of folders wouldn't be enough to
  // keep the list short.
  const errors = Array.from({ length: 100_000 }, (_, index) => `theme.css line ${index + 1}: url is not allowed`)
  useThemeFolderStatus.setState({ problems: [{ folder: 'dusk', errors }] })
  await openTab()
  await expect.element(page.getByText('dusk theme.css line 2: url is not allowed', { exact: true })).toBeVisible()
  expect(page.getByRole('listitem').elements().length).toBeLessThan(100)

  useThemeFolderStatus.setState({ problems: [{ folder: 'dusk', errors: ['theme.css is missing'] }] })
  // The locator must match exactly one element, so this also checks that the previous lines have
  // disappeared.
  await expect.element(page.getByRole('listitem')).toHaveTextContent('dusk theme.css is missing')
})

it('says that a picked file could not be read', async () => {
  await openTab()
  // Reading the file itself fails here, so the empty manifest in the upload plays no part in the
  // message.
  vi.spyOn(File.prototype, 'arrayBuffer').mockRejectedValue(new Error('The file could not be read'))
  await userEvent.upload(page.getByLabelText('From a .zip file…').element(), packed({}))
  await expect.element(page.getByText('The file could not be read')).toBeVisible()
})

it('duplicates the theme in effect into the themes folder under a free name', async () => {
  // The first name is reported as taken, which forces a second attempt: pop-copy is followed by
  // pop-copy-2.
  const writeThemeFolder = vi
    .fn<(name: string, files: unknown[]) => Promise<unknown>>()
    .mockResolvedValueOnce({ ok: false, reason: 'exists' })
    .mockResolvedValueOnce({ ok: true })
  const openThemeFolder = vi.fn<(name?: string) => Promise<unknown>>().mockResolvedValue({ ok: true })
  vi.stubGlobal('desktopAPI', {
    // This read never finishes. The copy found in the store at the end therefore can't come from
    // reading the folder; the duplication itself must have installed it.
    readThemeFolder: () => new Promise(() => {}),
    onThemeFolderChange: () => () => {},
    openThemeFolder,
    writeThemeFolder,
  })
  appearance.setState({ theme: 'pop' })
  await openTab()
  await page.getByRole('button', { name: 'Import' }).click()
  await page.getByRole('menuitem', { name: 'Duplicate Pop' }).click()
  await expect.element(page.getByText(/Pop copy 2 is in your themes folder/)).toBeVisible()
  expect(writeThemeFolder.mock.calls.map(([name]) => name)).toEqual(['pop-copy', 'pop-copy-2'])
  expect(openThemeFolder).toHaveBeenCalledWith('pop-copy-2')
  expect(appearance.getState().theme).toBe('pop-copy-2')
  expect(installed.getState().themes[0]?.options).toHaveLength(5)
})

it('offers to install a theme that an agent attached, and no other archive', async () => {
  // Only dusk delivers a real archive. The other attachments have names ending in .zip, but their
  // content is plain text.
  const getAttachmentBlob = async (id: string) =>
    id === 'dusk' ? packed({ apiVersion: 1, id: 'dusk', name: 'Dusk' }) : new Blob(['no archive'])
  useFakeApi({
    getBaseUrl: () => 'https://api.example',
    getAttachmentBlob,
    getAttachment: async (id: string) => ({ id }),
  })
  const files = [
    { id: 'dusk', uploader_type: 'agent' },
    { id: 'log', uploader_type: 'agent' },
    { id: 'photos', uploader_type: 'member' },
  ].map((file) => ({
    ...file,
    filename: `${file.id}.zip`,
    url: `/api/attachments/${file.id}/download`,
    size_bytes: 900,
  }))
  await render(openFen().inWindow(<AttachmentList attachments={files} />))
  const buttons = page.getByRole('button', { name: 'Install theme' })
  // There are three attachments but only two buttons, because the one uploaded by a member isn't
  // offered for installation.
  await vi.waitUntil(() => buttons.elements().length === 2)
  // The file name alone is enough for a button. The content is checked after the click, and this
  // one turns out not to be an archive.
  await buttons.nth(1).click()
  await expect.element(page.getByText('Not a zip file')).toBeVisible()
  await page.getByRole('button', { name: 'Close' }).click()

  // The confirmation button has the same name as the buttons in the list, so it is looked up
  // inside the dialog.
  await buttons.first().click()
  await page
    .getByRole('alertdialog', { name: 'Install “Dusk”?' })
    .getByRole('button', { name: 'Install theme' })
    .click()
  await vi.waitUntil(() => appearance.getState().theme === 'dusk')
})
