import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { removeSessionToken } from '@quorvel/core/platform/session-token.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useCallback, useState } from 'react'
import { getInitialRuntimeConfig } from '../../shared/runtime-config.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowOverlayStore } from '../content/window-overlay-store.ts'

const unavailable: RuntimeConfigResult = { ok: false, error: { message: 'Runtime config unavailable' } }

/** The server with which the window starts: the one chosen on this machine, or the configured one. */
export const startingRuntimeConfig = (): RuntimeConfigResult =>
  getInitialRuntimeConfig(window.desktopAPI?.runtimeConfig ?? unavailable, defaultStorage)

async function pointDaemonAt(apiUrl: string): Promise<void> {
  const { daemonAPI } = window
  await daemonAPI?.clearToken()
  await daemonAPI?.stop()
  await daemonAPI?.setTargetApiUrl(apiUrl)
}

/** Provides the current server and a function that switches to another one, which ends the old session. */
export function useRuntimeConfig() {
  const [result, setResult] = useState(startingRuntimeConfig)
  const handleServerConfigChange = useCallback(async (config: RuntimeConfig) => {
    removeSessionToken()
    useAuthStore.getState().logout()
    useTabStore.getState().reset()
    useWindowOverlayStore.getState().close()
    // Errors are ignored, because the daemon must not prevent the switch. `useDaemonCredentials` sets its server again.
    await pointDaemonAt(config.apiUrl).catch(() => {})
    setResult({ ok: true, config })
  }, [])
  return { runtimeConfig: result, handleServerConfigChange }
}
