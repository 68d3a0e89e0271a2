/*
 * Renders the component that applies the appearance and checks its effect on the real document:
 * classes, variables, style sheets, background image, themes folder and the safe mode key. The
 * tests change the stores from outside and poll, because React and the loading of images need time
 * to follow. Document and stores are shared between the tests, so the hooks set a known colour
 * mode before each one and reset the stores afterwards.
 */
import { useThemeSafeMode } from '@quorvel/core/appearance/active-theme.ts'
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useThemeFolderStatus } from '@quorvel/core/appearance/installed/theme-folder-status.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import type { ThemeFolderSnapshot } from '@quorvel/core/desktop/bridge.ts'
import { configureShortcutPlatform } from '@quorvel/core/shortcuts/shortcut-platform.ts'
import { applyColourMode } from '@quorvel/ui/colour-mode.tsx'
import '@quorvel/ui/tokens.css'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { AppearanceSync } from './appearance-sync.tsx'
import { BACKDROP_ELEMENT_ID } from './backdrop.ts'
import { SAFE_MODE_HOLD_MS, SAFE_MODE_WINDOW_MS } from './use-safe-mode-key.ts'

const root = document.documentElement
const valueOf = (variable: string) => getComputedStyle(root).getPropertyValue(variable)
const { set, setThemeOption, reset } = useAppearanceStore.getState()

beforeEach(() => applyColourMode('light'))
// Real timers come back first, so that nothing after this test waits on a clock that has stopped.
// Installed themes are removed one by one, because resetting the preferences doesn't uninstall
// them.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  configureShortcutPlatform(null)
  reset()
  useThemeSafeMode.getState().exit()
  for (const { id } of useInstalledThemesStore.getState().themes) useInstalledThemesStore.getState().uninstall(id)
})

it('puts the choices on the document, follows them, and leaves nothing behind', async () => {
  configureShortcutPlatform('macos')
  const { unmount } = await render(<AppearanceSync />)
  expect([...root.classList]).toEqual(expect.arrayContaining(['theme-light', 'mod-macos']))
  // Remembers the brand colour of the default theme, to show below that another theme changes it
  // and that switching back restores it.
  const plain = valueOf('--brand')

  set({ theme: 'pop', fontSize: 18, density: 'compact', highContrast: true })
  setThemeOption('pop', 'frame', 'ink')
  await expect.poll(() => root.getAttribute('data-theme-option-frame')).toBe('ink')
  // The font scale is the chosen size divided by 14, so 18 gives about 1.29.
  expect([valueOf('--font-scale'), valueOf('--issue-row-height')]).toEqual([String(18 / 14), '2rem'])
  expect(valueOf('--muted-foreground')).toContain('80%')
  expect(valueOf('--brand')).not.toBe(plain)

  set({ theme: 'default', density: 'regular' })
  await expect.poll(() => root.hasAttribute('data-theme-option-frame')).toBe(false)
  // The row height is read from the inline style, not the computed one, because the test is
  // whether the override was removed, whatever value a style sheet supplies.
  expect([valueOf('--brand'), root.style.getPropertyValue('--issue-row-height')]).toEqual([plain, ''])

  await unmount()
  // The class for the light mode stays, because the beforeEach hook set it and not the component.
  // Everything the component added has to be gone.
  expect([root.className, root.style.length, root.querySelectorAll(':scope > style').length]).toEqual([
    'theme-light',
    0,
    0,
  ])
})

it('shows the picture of the mode behind the window', async () => {
  const addressOf = (color: string) =>
    `data:image/svg+xml;base64,${btoa(`<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"><rect width="1" height="1" fill="${color}"/></svg>`)}`
  const picture = (color: string) => `url("${addressOf(color)}")`
  // The theme's CSS names its pictures by file name, and the assets map these names to data
  // addresses. The background shown must therefore contain the address, not the file name.
  const css = '.theme-light { --backdrop: url("red.svg"); } .theme-dark { --backdrop: url("blue.svg"); }'
  const assets = { 'red.svg': addressOf('red'), 'blue.svg': addressOf('blue') }
  useInstalledThemesStore.getState().install({ apiVersion: 1, id: 'dusk', name: 'Dusk', css, assets })
  const shown = () =>
    (document.getElementById(BACKDROP_ELEMENT_ID)?.firstElementChild as HTMLElement | undefined)?.style.backgroundImage
  const { unmount } = await render(<AppearanceSync />)
  // The theme is installed but not selected yet, so there must be no backdrop.
  expect(root.hasAttribute('data-backdrop')).toBe(false)

  set({ theme: 'dusk' })
  await expect.poll(shown).toBe(picture('red'))
  // Only the class on the root element changes here, not the theme, so the update has to come from
  // the observer in useBackdrop.
  applyColourMode('dark')
  await expect.poll(shown).toBe(picture('blue'))
  set({ theme: 'default' })
  await expect.poll(shown).toBeUndefined()
  // Blue was also the last picture wanted before the layer was removed. It appears again only
  // because syncBackdrop forgets the wanted value when it creates a new layer; otherwise it would
  // return early and leave the layer empty.
  set({ theme: 'dusk' })
  await expect.poll(shown).toBe(picture('blue'))
  await unmount()
  expect([shown(), root.hasAttribute('data-backdrop')]).toEqual([undefined, false])
})

it('reads the themes folder once more after any number of changes', async () => {
  const snapshot = {
    path: '/themes',
    entries: [{ folder: 'big', error: 'Too large' }, { folder: 'odd' }],
  } as ThemeFolderSnapshot
  // Each read stays open until the test calls its entry in this list, so changes can be placed
  // exactly during a read.
  const answers: (() => void)[] = []
  const readThemeFolder = vi.fn(() => new Promise((resolve) => answers.push(() => resolve(snapshot))))
  let change = () => {}
  const onThemeFolderChange = (callback: () => void) => {
    change = callback
    return () => {}
  }
  vi.stubGlobal('desktopAPI', { readThemeFolder, onThemeFolderChange, openThemeFolder() {}, writeThemeFolder() {} })
  const { unmount } = await render(<AppearanceSync />)
  // Three changes arrive while the first read is still open. They are combined into a single
  // further read, which makes two in total and not four.
  for (let index = 0; index < 3; index++) change()
  answers[0]!()
  await expect.poll(() => readThemeFolder.mock.calls.length).toBe(2)
  expect(useThemeFolderStatus.getState()).toEqual({
    path: '/themes',
    problems: [
      { folder: 'big', errors: ['Too large'] },
      { folder: 'odd', errors: [''] },
    ],
  })
  // A change during the second read would normally cause a third. After unmounting, the late
  // answer must not start it.
  change()
  await unmount()
  answers[1]!()
  // Gives the callbacks of the answered promise time to run; without this, an unwanted third read
  // could be missed.
  await new Promise((resolve) => setTimeout(resolve))
  expect(readThemeFolder).toHaveBeenCalledTimes(2)
})

// The cases lie on both sides of each limit. A hold that is one millisecond short fails, and a
// press is accepted until just before the window ends, even though the hold itself then finishes
// after it.
it.each([
  { when: 'held long enough', startsAt: 0, heldFor: SAFE_MODE_HOLD_MS, isSafe: true },
  { when: 'released early', startsAt: 0, heldFor: SAFE_MODE_HOLD_MS - 1, isSafe: false },
  { when: 'begun just in time', startsAt: SAFE_MODE_WINDOW_MS - 1, heldFor: SAFE_MODE_HOLD_MS, isSafe: true },
  { when: 'pressed too late', startsAt: SAFE_MODE_WINDOW_MS, heldFor: SAFE_MODE_HOLD_MS, isSafe: false },
])('Shift $when: safe mode $isSafe', async ({ startsAt, heldFor, isSafe }) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await render(<AppearanceSync />)
  const press = (type: string) => window.dispatchEvent(new KeyboardEvent(type, { key: 'Shift' }))
  vi.advanceTimersByTime(startsAt)
  press('keydown')
  // A second keydown halfway imitates the repeat of a held key. If it restarted the hold, only
  // half of the time would have passed at the end and the first case would fail.
  vi.advanceTimersByTime(heldFor / 2)
  press('keydown')
  vi.advanceTimersByTime(heldFor / 2)
  press('keyup')
  expect(useThemeSafeMode.getState().active).toBe(isSafe)
})
