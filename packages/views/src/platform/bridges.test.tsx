import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import type { DaemonAPI, DaemonStatus, DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { inboxKeys } from '@quorvel/core/inbox/keys.ts'
import { afterEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useDesktopUnreadBadge } from './desktop-badge.ts'
import { canFocusLocalEnvironments, focusLocalEnvironment } from './environment-focus.ts'
import { useImmersiveMode } from './immersive-mode.ts'
import { useLocalDaemonStatus } from './local-daemon-status.ts'
import { isDesktopShell, pickDirectory, validateLocalDirectory } from './local-directory.ts'
import { localVoiceAPI } from './local-voice.ts'
import { openExternal } from './open-external.ts'
import { themeFolderAPI } from './theme-folder.ts'
import { useAppForeground } from './use-app-foreground.ts'

const provide = (bridge: { desktopAPI?: Partial<DesktopAPI>; daemonAPI?: Partial<DaemonAPI> }) =>
  Object.entries(bridge).forEach(([name, api]) => vi.stubGlobal(name, api))

afterEach(() => vi.unstubAllGlobals())

const unsupported = { ok: false, reason: 'unsupported' }

it('answers as an ordinary browser where there is no bridge', async () => {
  expect([isDesktopShell(), canFocusLocalEnvironments(), themeFolderAPI(), localVoiceAPI()]).toEqual([
    false,
    false,
    undefined,
    undefined,
  ])
  expect(await Promise.all([pickDirectory(), validateLocalDirectory('/'), focusLocalEnvironment('a')])).toEqual([
    unsupported,
    unsupported,
    unsupported,
  ])
  const { result } = await renderHook(() => useLocalDaemonStatus())
  expect(result.current).toEqual({ daemonId: null, deviceName: null, running: false })

  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  openExternal('https://work.example')
  openExternal('javascript:alert(1)')
  expect(open.mock.calls).toEqual([['https://work.example', '_blank', 'noopener,noreferrer']])
})

it('offers a service only when the application has all of it', () => {
  provide({ desktopAPI: { readThemeFolder: vi.fn<DesktopAPI['readThemeFolder']>() } })
  expect(themeFolderAPI()).toBeUndefined()
})

it('tells why an environment could not be shown', async () => {
  provide({ daemonAPI: { focusEnvironment: () => Promise.reject(new Error('the window is gone')) } })
  expect(await focusLocalEnvironment('a')).toEqual({ ok: false, reason: 'failed', error: 'the window is gone' })
})

it('hides the window buttons for as long as a screen wants it', async () => {
  const setImmersiveMode = vi.fn<DesktopAPI['setImmersiveMode']>(() => Promise.resolve())
  provide({ desktopAPI: { setImmersiveMode } })
  const screen = await renderHook((enabled?: boolean) => useImmersiveMode(enabled), { initialProps: false })
  expect(setImmersiveMode).not.toHaveBeenCalled()
  await screen.rerender(true)
  await screen.unmount()
  expect(setImmersiveMode.mock.calls).toEqual([[true], [false]])
})

it('follows the daemon of this machine from the first moment until the screen closes', async () => {
  let push = (_: DaemonStatus) => {}
  const unsubscribe = vi.fn<() => void>()
  provide({
    daemonAPI: {
      getStatus: () => Promise.resolve({ state: 'running', daemonId: 'd1', deviceName: 'Desk' }),
      onStatusChange: (listener) => {
        push = listener
        return unsubscribe
      },
    },
  })
  const { result, act, unmount } = await renderHook(() => useLocalDaemonStatus())
  await vi.waitFor(() => expect(result.current).toEqual({ daemonId: 'd1', deviceName: 'Desk', running: true }))
  await act(() => push({ state: 'starting', daemonId: 'd1' }))
  expect(result.current).toEqual({ daemonId: 'd1', deviceName: null, running: false })
  await unmount()
  expect(unsubscribe).toHaveBeenCalledTimes(1)
})

it('counts unread notifications and chats on the icon, but not without a workspace or after a sign-out', async () => {
  const setUnreadBadge = vi.fn<DesktopAPI['setUnreadBadge']>()
  provide({ desktopAPI: { setUnreadBadge } })
  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } })
  cache.setQueryData(inboxKeys.summary(), [
    { workspace_id: 'w1', count: 3 },
    { workspace_id: 'w2', count: 9 },
  ])
  cache.setQueryData(chatKeys.sessions('w1'), [{ id: 'a', unread_count: 2 }, { id: 'b' }])
  const page = await renderHook((workspaceId: string | undefined) => useDesktopUnreadBadge(workspaceId), {
    initialProps: 'w1',
    wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
  })
  await page.rerender(undefined)
  await page.rerender('w1')
  await page.unmount()
  expect(setUnreadBadge.mock.calls).toEqual([[5], [0], [5], [0]])
})

it('follows whether the window is in front, and takes no answer that an event has overtaken', async () => {
  let tell: (foreground: boolean) => void = () => {}
  let answer: (foreground: boolean) => void = () => {}
  const unsubscribe = vi.fn<() => void>()
  provide({
    desktopAPI: {
      getWindowForeground: () => new Promise((resolve) => (answer = resolve)),
      onWindowForegroundChanged: (callback) => {
        tell = callback
        return unsubscribe
      },
    },
  })
  const asked = await renderHook(useAppForeground)
  expect(asked.result.current).toBe(false)
  await asked.act(async () => answer(true))
  expect(asked.result.current).toBe(true)
  await asked.unmount()
  expect(unsubscribe).toHaveBeenCalledOnce()

  const overtaken = await renderHook(useAppForeground)
  await overtaken.act(async () => {
    tell(false)
    answer(true)
  })
  expect(overtaken.result.current).toBe(false)
})

it('goes by the visibility of the page in an ordinary browser', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible')
  const { result, act } = await renderHook(useAppForeground)
  expect(result.current).toBe(true)
  visibility.mockReturnValue('hidden')
  await act(() => document.dispatchEvent(new Event('visibilitychange')))
  expect(result.current).toBe(false)
  visibility.mockRestore()
})
