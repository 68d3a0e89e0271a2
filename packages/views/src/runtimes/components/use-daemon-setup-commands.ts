/*
 * Reads the daemon settings from the config store and builds the setup commands from them.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useMemo } from 'react'
import { daemonCommands, type DaemonCommands } from '../../platform/daemon-setup.ts'

/** Returns the shell commands that connect a machine to the current server. */
export function useDaemonSetupCommands(): DaemonCommands {
  // Each field is selected on its own, so changes to other parts of the config don't cause a
  // render.
  const status = useConfigStore((config) => config.daemonConfigStatus)
  const target = useConfigStore((config) => config.daemonSetupTarget)
  const serverUrl = useConfigStore((config) => config.daemonServerUrl)
  const appUrl = useConfigStore((config) => config.daemonAppUrl)
  return useMemo(() => daemonCommands({ status, target, serverUrl, appUrl }), [status, target, serverUrl, appUrl])
}
