/*
 * Triggers the usage report and renders nothing. One report function is built from the daemon
 * bridge, the API client and the storage, and two effects call it: one for the signed-in user, the
 * other for window focus and daemon changes. The triggers may overlap, because the report function
 * itself merges calls made during a run.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { getOrCreateInstallId } from '@quorvel/core/platform/install-id.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { useEffect, useState } from 'react'
import { createUsageReport, onDaemonStatus } from './client-usage.ts'

/** Reports this machine's runtimes on sign-in, on window focus and when the daemon changes. */
export function DesktopClientUsageReporter({ apiUrl }: { apiUrl: string }): null {
  const userId = useAuthStore((state) => state.user?.id)
  // Created once: `daemonAPI` never changes, and this component remounts when the user switches servers.
  const [probeAndReport] = useState(() => {
    const { daemonAPI } = window
    if (!daemonAPI) return undefined
    return createUsageReport({
      daemon: daemonAPI,
      apiUrl,
      // Read from the store on each call, because this closure is created once and would otherwise
      // keep the first `userId`.
      getUserId: () => useAuthStore.getState().user?.id,
      getInstallId: () => getOrCreateInstallId(defaultStorage),
      send: (report) => api.upsertClientUsage(report),
      storage: defaultStorage,
      now: () => new Date(),
    })
  })

  useEffect(() => {
    if (userId) void probeAndReport?.()
  }, [probeAndReport, userId])
  useEffect(() => {
    if (!probeAndReport) return undefined
    const run = () => void probeAndReport()
    window.addEventListener('focus', run)
    const stopListening = onDaemonStatus(run)
    return () => {
      window.removeEventListener('focus', run)
      stopListening?.()
    }
  }, [probeAndReport])
  return null
}
