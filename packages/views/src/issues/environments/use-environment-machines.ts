import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines, type RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { canFocusLocalEnvironments } from '../../platform/environment-focus.ts'
import { useLocalDaemonStatus } from '../../platform/local-daemon-status.ts'

const noRuntimes: readonly AgentRuntime[] = []

interface ThisComputer {
  daemonId: string | null
  deviceName: string | null
  userId: string | undefined
}

function indexRuntimes(runtimes: readonly AgentRuntime[], { daemonId, deviceName, userId }: ThisComputer) {
  const machines = buildRuntimeMachines(runtimes, {
    now: Date.now(),
    ...(daemonId && { localDaemonId: daemonId }),
    ...(deviceName && { localMachineName: deviceName }),
    ...(userId && { currentUserId: userId }),
  })
  const byRuntime = new Map(machines.flatMap((machine) => machine.runtimes.map(({ id }) => [id, machine] as const)))
  const offlineIds = new Set(runtimes.filter(({ status }) => status !== 'online').map(({ id }) => id))
  return {
    machineOf: (runtimeId: string | null) => (runtimeId ? byRuntime.get(runtimeId) : undefined),
    isOffline: (runtimeId: string | null) => runtimeId !== null && offlineIds.has(runtimeId),
  }
}

/** The machines of a workspace by runtime, and what this computer can open on them. */
export function useEnvironmentMachines() {
  const { t } = useT('issues')
  const { data: runtimes = noRuntimes } = useQuery(runtimeListOptions(useWorkspaceId()))
  const { daemonId, deviceName } = useLocalDaemonStatus()
  const userId = useAuthStore((state) => state.user?.id)
  const { machineOf, isOffline } = useMemo(
    () => indexRuntimes(runtimes, { daemonId, deviceName, userId }),
    [runtimes, daemonId, deviceName, userId],
  )

  return {
    machineOf,
    isOffline,
    titleOf: (machine: RuntimeMachine | undefined) => machine?.title ?? t(($) => $.environments.unknown_machine),
    /** Explains why a local address of that machine doesn't open here. Null if it does. */
    localhostHint: (machine: RuntimeMachine | undefined) => {
      if (daemonId && machine?.isCurrent) return null
      return machine
        ? t(($) => $.environments.remote_hint, { machine: machine.title })
        : t(($) => $.environments.localhost_hint)
    },
    /** Explains why the window of an application on that machine can't be shown from here. Null if it can. */
    appHint: (machine: RuntimeMachine | undefined) => {
      // Only the daemon that found the application can bring its window to the front.
      if (canFocusLocalEnvironments() && daemonId && machine?.daemonId === daemonId) return null
      return machine && !(daemonId && machine.isCurrent)
        ? t(($) => $.environments.app_remote_hint, { machine: machine.title })
        : t(($) => $.environments.app_desktop_hint)
    },
  }
}
