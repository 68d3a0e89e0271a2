import { storeSessionToken } from '@quorvel/core/platform/session-token.ts'
import type { DaemonAPI } from '@quorvel/core/desktop/bridge.ts'
import { expect, it, onTestFinished, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useDaemonCredentials } from './use-local-daemon.ts'

it('starts the daemon even if the server was away at the sign-in', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const syncToken = vi.fn(async () => {}).mockRejectedValueOnce(new Error('fetch failed'))
  const autoStart = vi.fn(async () => {})
  window.daemonAPI = { setTargetApiUrl: async () => {}, syncToken, autoStart } as unknown as DaemonAPI
  onTestFinished(() => {
    delete window.daemonAPI
    localStorage.clear()
  })
  storeSessionToken(localStorage, 'token')
  await renderHook(() => useDaemonCredentials('http://server.test', 'ann'))
  await vi.waitFor(() => expect(autoStart).toHaveBeenCalledOnce())
  expect(syncToken.mock.calls).toEqual([
    ['token', 'ann'],
    ['token', 'ann'],
  ])
  expect(logged).toHaveBeenCalledOnce()
})
