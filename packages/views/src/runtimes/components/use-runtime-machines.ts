/*
 * Combines the runtimes, agents and tasks of a workspace into machines. Agents and tasks are first
 * turned into a workload index, which is then merged with the runtimes, the current time and what
 * the caller knows about the local machine. Only the runtime list decides whether the result is
 * pending or failed; agents and tasks count as empty until they arrive.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { useNow } from '@quorvel/core/agents/use-now.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useWSEvent } from '@quorvel/core/realtime/ws-context.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import { buildWorkloadIndex } from '@quorvel/core/runtimes/runtime-workload.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { LocalMachineProps } from '../local-machine.ts'

/**
 * Shared empty lists. A literal `[]` in the hook would be a new array on each render and would
 * defeat the `useMemo` calls while data is missing.
 */
const noRuntimes: AgentRuntime[] = []
const noAgents: Agent[] = []
const noTasks: AgentTask[] = []

/** Returns the workspace's machines with their health and runs. Updated by realtime events and by a timer. */
export function useRuntimeMachines({ localDaemonId, localMachineName, hasLocalMachine = false }: LocalMachineProps) {
  const ws = useWorkspaceId()
  const client = useQueryClient()
  useWSEvent('daemon:register', () => refresh(client, runtimeKeys.all(ws)))
  // A dependency of the machines below, so they are rebuilt as time passes even if no data has
  // changed.
  const now = useNow()
  const { userId } = useCurrentMember(ws)
  const query = useQuery(runtimeListOptions(ws))
  const { data: agents = noAgents, isSuccess: areAgentsLoaded } = useQuery(agentListOptions(ws))
  const { data: tasks = noTasks } = useQuery(agentTaskSnapshotOptions(ws))
  const runtimes = query.data ?? noRuntimes
  const workloads = useMemo(() => buildWorkloadIndex(agents, tasks), [agents, tasks])
  // An empty or missing id or name is left out of the options instead of being passed on.
  const machines = useMemo(
    () =>
      buildRuntimeMachines(runtimes, {
        now,
        ...(localDaemonId && { localDaemonId }),
        ...(localMachineName && { localMachineName }),
        ...(userId && { currentUserId: userId }),
        workloadByRuntimeId: workloads,
        ensureLocalMachine: hasLocalMachine,
      }),
    [runtimes, now, localDaemonId, localMachineName, userId, workloads, hasLocalMachine],
  )
  return {
    now,
    runtimes,
    agents,
    areAgentsLoaded,
    machines,
    isPending: query.isPending,
    /** The error if the list has never loaded. After a failed refetch, the previous list is still shown. */
    failure: query.data ? null : query.error,
    // Refetches only the runtime list, the one query whose error is returned.
    retry: () => void query.refetch(),
  }
}
