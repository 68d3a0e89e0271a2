import { storeSessionToken } from '@quorvel/core/platform/session-token.ts'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { setActiveHost } from '../tabs/navigation/scroll-restoration.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { useOffsetsAtQuit } from './use-offsets-at-quit.ts'

it.each([
  { when: 'the person quits', isSignedIn: true },
  { when: 'another window has signed out', isSignedIn: false },
])('stores the offsets of the page on show when $when: $isSignedIn', async ({ isSignedIn }) => {
  useTabStore.getState().reset()
  useTabStore.getState().switchWorkspace('w')
  const host = document.body.appendChild(document.createElement('div'))
  host.innerHTML =
    '<div data-tab-scroll-root="page" style="height: 50px; overflow: auto"><p style="height: 500px"></div>'
  host.firstElementChild!.scrollTop = 70
  setActiveHost(host)
  const { unmount } = await renderHook(useOffsetsAtQuit)
  localStorage.clear()
  if (isSignedIn) storeSessionToken(localStorage, 'token')

  window.dispatchEvent(new Event('pagehide'))
  expect(localStorage.getItem('quorvel_tabs')?.includes('"top":70') ?? false).toBe(isSignedIn)
  await unmount()
  host.remove()
})
