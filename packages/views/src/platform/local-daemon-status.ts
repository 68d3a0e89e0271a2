import type { DaemonStatus, Unsubscribe } from '@quorvel/core/desktop/bridge.ts'
import { useEffect, useState } from 'react'
import { daemonAPI } from './desktop-bridge.ts'

/**
 * Tells how the daemon of this machine stands, now and after each change. `isPush` is false for the first answer only, which counts
 * for nothing once a change has come.
 */
export function followDaemonStatus(hear: (status: DaemonStatus, isPush: boolean) => void): Unsubscribe {
  const daemon = daemonAPI()
  let isSettled = false
  const unsubscribe = daemon?.onStatusChange?.((status) => {
    isSettled = true
    hear(status, true)
  })
  // A running daemon would look missing until its next change without this question.
  daemon?.getStatus?.().then(
    (status) => {
      if (!isSettled) hear(status, false)
    },
    () => {},
  )
  return () => {
    isSettled = true
    unsubscribe?.()
  }
}

export function useDaemonStatus(): DaemonStatus {
  const [status, setStatus] = useState<DaemonStatus>({ state: 'stopped' })
  useEffect(() => followDaemonStatus(setStatus), [])
  return status
}

export interface LocalDaemonStatus {
  /** A local folder belongs to the daemon with this id, so this tells whether it lies on this machine. */
  daemonId: string | null
  deviceName: string | null
  running: boolean
}

/** The daemon of this machine, kept current while the calling screen is shown. */
export function useLocalDaemonStatus(): LocalDaemonStatus {
  const { daemonId = null, deviceName = null, state } = useDaemonStatus()
  return { daemonId, deviceName, running: state === 'running' }
}

/** Whether runtimes of this machine may still appear: its daemon is on the way, or has found tools that it registers now. */
export function useLocalRuntimesPending(): boolean {
  const { state, agents = [] } = useDaemonStatus()
  return state === 'starting' || state === 'installing_cli' || (state === 'running' && agents.length > 0)
}
