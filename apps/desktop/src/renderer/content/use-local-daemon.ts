import { useQueryClient } from '@tanstack/react-query'
import { keepTrying } from '@quorvel/core/auth/keep-trying.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import type { DaemonAPI } from '@quorvel/core/desktop/bridge.ts'
import { readSessionToken } from '@quorvel/core/platform/session-token.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { useEffect, useRef } from 'react'
import { onDaemonStatus } from '../diagnostics/client-usage.ts'

/** Connects this machine's daemon to the server and account that the user signed in to, and starts it. */
async function syncDaemonOnLogin(daemon: DaemonAPI, apiUrl: string, token: string, userId: string): Promise<void> {
  await daemon.setTargetApiUrl(apiUrl)
  await daemon.syncToken(token, userId)
  await daemon.autoStart()
}

export function useDaemonCredentials(apiUrl: string, userId: string | undefined): void {
  useEffect(() => void window.daemonAPI?.setTargetApiUrl(apiUrl).catch(() => {}), [apiUrl])
  useEffect(() => {
    const { daemonAPI: daemon } = window
    if (!daemon || !userId) return undefined
    let hasFailed = false
    // Repeated until it succeeds: the server creates the daemon's token, so the daemon can't start while the server is
    // unreachable.
    const tries = keepTrying(async () => {
      try {
        const token = readSessionToken()
        if (token) await syncDaemonOnLogin(daemon, apiUrl, token, userId)
        return true
      } catch (error) {
        if (!hasFailed) console.error('Failed to sync daemon on login', error)
        hasFailed = true
        return false
      }
    })
    return tries.stop
  }, [apiUrl, userId])
}

/** Refetches the workspace's runtimes when this machine's daemon starts, stops or finds other agent programs. */
export function useDaemonIPCBridge(workspaceId: string | undefined): void {
  const queryClient = useQueryClient()
  useEffect(() => {
    if (workspaceId === undefined) return undefined
    return onDaemonStatus((isChange) => {
      if (isChange) refresh(queryClient, runtimeKeys.all(workspaceId))
    })
  }, [queryClient, workspaceId])
}

/**
 * Restarts the daemon when a user gets their first workspace. The daemon looks for workspaces only when it starts,
 * so it wouldn't find a later one. Happens at most once per sign-in.
 */
export function useFirstWorkspaceRestart(userId: string | undefined, workspaceCount: number | undefined): void {
  const start = useRef<{ userId: string; isEmpty: boolean }>(null)
  useEffect(() => {
    if (userId === undefined) start.current = null
    if (userId === undefined || workspaceCount === undefined) return
    if (start.current?.userId !== userId) start.current = { userId, isEmpty: workspaceCount === 0 }
    else if (start.current.isEmpty && workspaceCount > 0) {
      start.current.isEmpty = false
      void window.daemonAPI?.restart().catch(() => {})
    }
  }, [userId, workspaceCount])
}
