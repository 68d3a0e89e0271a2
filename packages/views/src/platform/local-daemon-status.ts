import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { useEffect, useState } from 'react'
import { daemonAPI } from './desktop-bridge.ts'

export interface LocalDaemonStatus {
  /** A local folder belongs to the daemon with this id, so this tells whether it lies on this machine. */
  daemonId: string | null
  deviceName: string | null
  running: boolean
}

export const toStatus = (status: DaemonStatus | undefined): LocalDaemonStatus => ({
  daemonId: status?.daemonId ?? null,
  deviceName: status?.deviceName ?? null,
  running: status?.state === 'running',
})

/** The daemon of this machine, kept current while the calling screen is shown. */
export function useLocalDaemonStatus(): LocalDaemonStatus {
  const [status, setStatus] = useState(() => toStatus(undefined))
  useEffect(() => {
    const daemon = daemonAPI()
    let isClosed = false
    const receive = (next: DaemonStatus | undefined) => {
      if (!isClosed) setStatus(toStatus(next))
    }
    // Pushes come with changes only: without this question a running daemon would look missing until the next one.
    daemon?.getStatus?.().then(receive, () => {})
    const unsubscribe = daemon?.onStatusChange?.(receive)
    return () => {
      isClosed = true
      unsubscribe?.()
    }
  }, [])
  return status
}
