/*
 * Follows the status of the local daemon and derives from it which machine is this computer. Each
 * status goes into state, and one with an id also replaces the held identity, which the results
 * fall back on. `useDesktopRuntimeContext` carries that identity across remounts in a module
 * variable.
 */
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { followDaemonStatus } from '@quorvel/views/platform/local-daemon-status.ts'
import { useEffect, useState } from 'react'

export interface LocalDaemonIdentity {
  daemonId: string | null
  deviceName: string | null
}
export interface DesktopRuntimeContext {
  localDaemonId: string | null
  localMachineName: string | null
  bootstrapping: boolean
}

const nobody: LocalDaemonIdentity = { daemonId: null, deviceName: null }
/**
 * The id of the last running daemon. A stopped daemon reports none, and this computer must still be recognised,
 * even after a remount.
 */
let lastDaemonIdentity = nobody

const bootstrappingStates = new Set<DaemonStatus['state']>(['installing_cli', 'starting', 'running'])

/** Tells which of the workspace's machines is this computer. */
export function useLocalMachine(remembered: LocalDaemonIdentity = nobody): DesktopRuntimeContext & {
  identity: LocalDaemonIdentity
} {
  const [status, setStatus] = useState<DaemonStatus>({ state: 'stopped' })
  const [identity, setIdentity] = useState(remembered)
  const [hostName, setHostName] = useState<string | null>(null)
  useEffect(() => {
    window.daemonAPI?.getHostName().then(
      (name) => setHostName(name || null),
      () => {},
    )
    return followDaemonStatus((next) => {
      setStatus(next)
      // A status without an id leaves the held identity alone: once 'd1' has run and stopped,
      // `localDaemonId` is still 'd1'.
      if (next.daemonId) setIdentity({ daemonId: next.daemonId, deviceName: next.deviceName ?? null })
    })
  }, [])
  return {
    identity,
    localDaemonId: status.daemonId || identity.daemonId,
    localMachineName: status.deviceName || identity.deviceName || hostName,
    bootstrapping: bootstrappingStates.has(status.state),
  }
}

export function useDesktopRuntimeContext(): DesktopRuntimeContext {
  // The argument is only an initial state, so the variable matters at mount, and later writes to
  // it don't reach a mounted hook.
  const { identity, ...context } = useLocalMachine(lastDaemonIdentity)
  useEffect(() => {
    lastDaemonIdentity = identity
  }, [identity])
  return context
}
