import type { DaemonStatus, Unsubscribe } from '@quorvel/core/desktop/bridge.ts'
import { useEffect, useState } from 'react'
import { daemonAPI } from './desktop-bridge.ts'

/**
 * Calls back with the status of this machine's daemon, first with the current one and then after each change. `isPush`
 * is false only for the first status. That one is skipped if a change arrives earlier.
 */
export function followDaemonStatus(hear: (status: DaemonStatus, isPush: boolean) => void): Unsubscribe {
  const daemon = daemonAPI()
  let isSettled = false
  const unsubscribe = daemon?.onStatusChange?.((status) => {
    isSettled = true
    hear(status, true)
  })
  // Request the current status, because the bridge only reports changes.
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
  /**
   * The id of this machine's daemon. A local folder stores the id of its daemon, so comparing them tells whether the
   * folder is on this machine.
   */
  daemonId: string | null
  deviceName: string | null
  running: boolean
}

/** Returns the status of this machine's daemon, and rerenders when it changes. */
export function useLocalDaemonStatus(): LocalDaemonStatus {
  const { daemonId = null, deviceName = null, state } = useDaemonStatus()
  return { daemonId, deviceName, running: state === 'running' }
}

/**
 * Whether more runtimes of this machine may appear soon, because its daemon is starting or still registering the tools
 * that it has found.
 */
export function useLocalRuntimesPending(): boolean {
  const { state, agents = [] } = useDaemonStatus()
  return state === 'starting' || state === 'installing_cli' || (state === 'running' && agents.length > 0)
}
