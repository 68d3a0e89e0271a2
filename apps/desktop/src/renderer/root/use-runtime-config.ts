import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { removeSessionToken } from '@quorvel/core/platform/session-token.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useCallback, useState } from 'react'
import { getInitialRuntimeConfig } from '../../shared/runtime-config.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowOverlayStore } from '../content/window-overlay-store.ts'

const unavailable: RuntimeConfigResult = { ok: false, error: { message: 'Runtime config unavailable' } }

/** The server that the window starts with: the one chosen on this machine, else the configured one. */
export const startingRuntimeConfig = (): RuntimeConfigResult =>
  getInitialRuntimeConfig(window.desktopAPI?.runtimeConfig ?? unavailable, defaultStorage)

async function pointDaemonAt(apiUrl: string): Promise<void> {
  const { daemonAPI } = window
  await daemonAPI?.clearToken()
  await daemonAPI?.stop()
  await daemonAPI?.setTargetApiUrl(apiUrl)
}

/** The server that the window talks to, and how to leave it for another one: nothing of the old session goes along. */
export function useRuntimeConfig() {
  const [result, setResult] = useState(startingRuntimeConfig)
  const handleServerConfigChange = useCallback(async (config: RuntimeConfig) => {
    removeSessionToken()
    useAuthStore.getState().logout()
    useTabStore.getState().reset()
    useWindowOverlayStore.getState().close()
    // A daemon that does not answer must not keep anybody from their server; the window's content points it there once more.
    await pointDaemonAt(config.apiUrl).catch(() => {})
    setResult({ ok: true, config })
  }, [])
  return { runtimeConfig: result, handleServerConfigChange }
}
