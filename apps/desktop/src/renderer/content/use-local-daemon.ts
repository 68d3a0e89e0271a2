import { useQueryClient } from '@tanstack/react-query'
import { refresh } from '@quorvel/core/cache/entries.ts'
import type { DaemonAPI } from '@quorvel/core/desktop/bridge.ts'
import { readSessionToken } from '@quorvel/core/platform/session-token.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { useEffect, useRef } from 'react'
import { onDaemonChange } from '../diagnostics/client-usage.ts'

/** Has the daemon on this machine work for the person who signed in, on the server they signed in to. */
async function syncDaemonOnLogin(daemon: DaemonAPI, apiUrl: string, token: string, userId: string): Promise<void> {
  await daemon.setTargetApiUrl(apiUrl)
  await daemon.syncToken(token, userId)
  await daemon.autoStart()
}

export function useDaemonCredentials(apiUrl: string, userId: string | undefined): void {
  useEffect(() => void window.daemonAPI?.setTargetApiUrl(apiUrl).catch(() => {}), [apiUrl])
  useEffect(() => {
    const token = readSessionToken()
    if (!window.daemonAPI || !userId || !token) return
    syncDaemonOnLogin(window.daemonAPI, apiUrl, token, userId).catch((error: unknown) =>
      console.error('Failed to sync daemon on login', error),
    )
  }, [apiUrl, userId])
}

/** Reads the workspace's runtimes again when the daemon here came, went or found other agents. */
export function useDaemonIPCBridge(workspaceId: string | undefined): void {
  const queryClient = useQueryClient()
  useEffect(() => {
    if (workspaceId === undefined) return undefined
    return onDaemonChange(() => refresh(queryClient, runtimeKeys.all(workspaceId)))
  }, [queryClient, workspaceId])
}

/**
 * A daemon that signed in before its person had any workspace has nothing to serve, and looks for workspaces only when it
 * starts. The first one restarts it, once for each sign-in.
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
