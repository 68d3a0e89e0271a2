import { registerText } from '@quorvel/ui/lib/typed-text.ts'
import { expect, it, onTestFinished, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useWindowOverlayStore, type WindowOverlayState } from '../content/window-overlay-store.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'
import { useCmdWCloseTab, useEscapeFromFrames, useOpenSettingsShortcut } from './window-shortcuts.ts'

it('closes the dialog around a frame by Escape only when it is pressed twice in a row there', async () => {
  let press!: (isAgain: boolean) => void
  vi.stubGlobal('desktopAPI', {
    onEscape(callback: typeof press) {
      press = callback
      return () => {}
    },
  })
  await renderHook(() => useEscapeFromFrames())
  document.body.innerHTML = '<iframe></iframe><div role="dialog"><button>Close</button><iframe></iframe></div>'
  const [outside, inside] = [...document.querySelectorAll('iframe')]
  const close = vi.fn()
  document.querySelector('[role=dialog]')!.addEventListener('keydown', close)
  const pressIn = (element: HTMLElement | undefined, isAgain: boolean) => {
    element?.focus()
    press(isAgain)
    return close.mock.calls.length
  }
  expect(pressIn(inside, false)).toBe(0)
  // With `false`, another key was pressed since the last Escape, so this one counts as the first.
  expect(pressIn(inside, false)).toBe(0)
  // An Escape in a frame also counts as the first if the one before it was pressed outside the frame.
  expect(pressIn(document.querySelector('button')!, true)).toBe(0)
  expect(pressIn(inside, true)).toBe(0)
  expect(pressIn(inside, true)).toBe(1)
  expect(pressIn(outside, true)).toBe(1)
  expect(pressIn(outside, true)).toBe(1)
})

it.each<{ overlay: WindowOverlayState; closes: string; url: string }>([
  { overlay: { type: 'new-workspace' }, closes: 'the page', url: '/w/settings' },
  { overlay: { type: 'onboarding' }, closes: 'the window', url: '/w/inbox' },
])(
  'Ctrl+W closes $closes when $overlay.type covers the tabs, and no tab behind it',
  async ({ overlay, closes, url }) => {
    const shortcuts = { closeTab: () => {}, openSettings: () => {} }
    const closeWindow = vi.fn<() => void>()
    vi.stubGlobal('desktopAPI', {
      windowContext: { kind: 'main' },
      closeWindow,
      onCloseActiveTab: (callback: () => void) => void (shortcuts.closeTab = callback),
      onOpenSettings: (callback: () => void) => void (shortcuts.openSettings = callback),
    })
    const tabs = useTabStore.getState()
    tabs.reset()
    tabs.switchWorkspace('w')
    tabs.openTab('/w/inbox', '', { activate: true })
    await renderHook(() => {
      useCmdWCloseTab()
      useOpenSettingsShortcut()
    })
    const overlays = useWindowOverlayStore.getState()
    overlays.open(overlay)
    // The page behind keeps its text, so nothing is asked about it.
    onTestFinished(registerText({ isInBackground: () => true, isChanged: () => closes === 'the page', ask: () => {} }))
    shortcuts.closeTab()
    expect(useTabStore.getState().byWorkspace['w']!.tabs).toHaveLength(2)
    expect(useWindowOverlayStore.getState().overlay === null).toBe(closes === 'the page')
    expect(closeWindow).toHaveBeenCalledTimes(closes === 'the window' ? 1 : 0)

    overlays.open(overlay)
    shortcuts.openSettings()
    expect(getActiveTab(useTabStore.getState())!.url).toBe(url)
    overlays.close()
  },
)
