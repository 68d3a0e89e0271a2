import { queryOptions, useMutation, useQueryClient } from '@tanstack/react-query'
import { agentTaskSnapshotKeys } from '../agents/keys.ts'
import { api } from '../api/client.ts'
import type { QoderConnection, QoderConnectionInput } from '../api/endpoints/qoder.ts'
import { inRefreshBatch, interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { runtimeKeys } from './keys.ts'

export const qoderKey = (ws: string) => ['qoder', ws] as const
const qoderAgentsKey = (ws: string) => [...qoderKey(ws), 'agents'] as const

/** The workspace's connection to the hosted agents. No event tells of its changes, so it is polled while a screen shows it. */
export const qoderOptions = (ws: string) =>
  queryOptions({
    queryKey: qoderKey(ws),
    queryFn: () => api.getQoderConnection(ws),
    enabled: ws !== '',
    refetchInterval: 5000,
  })

/** The service's own agents that the stored connection can reach. */
export const qoderAgentsOptions = (ws: string) =>
  queryOptions({
    queryKey: qoderAgentsKey(ws),
    queryFn: () => api.listQoderAgents(ws),
    enabled: ws !== '',
    staleTime: 30_000,
  })

export type QoderStatus = 'not_configured' | 'stopped' | 'online' | 'error' | 'offline' | 'starting'

export function qoderStatus({
  configured,
  enabled,
  status,
}: Pick<QoderConnection, 'configured' | 'enabled' | 'status'>): QoderStatus {
  if (!configured) return 'not_configured'
  if (!enabled) return 'stopped'
  return status === 'online' || status === 'error' || status === 'offline' ? status : 'starting'
}

export const qoderIsOnline = (connection: Parameters<typeof qoderStatus>[0]): boolean =>
  qoderStatus(connection) === 'online'

/** Shows the saved connection at once. */
function useStoreConnection(ws: string) {
  const client = useQueryClient()
  return (saved: QoderConnection) => {
    // A poll that began before the change would bring back the old record.
    interruptFetches(client, [qoderKey(ws)])
    writeEntry(client, qoderKey(ws), saved)
  }
}

function useQoderWrite<Input>(ws: string, write: (input: Input) => Promise<QoderConnection>) {
  const client = useQueryClient()
  const store = useStoreConnection(ws)
  return useWorkspaceMutation<QoderConnection, Error, Input, unknown>({
    mutationFn: write,
    onSuccess: (saved) => {
      store(saved)
      inRefreshBatch(client, () => [qoderAgentsKey(ws), runtimeKeys.all(ws)].forEach((key) => refresh(client, key)), {
        atOnce: true,
      })
    },
  })
}

export const useSaveQoder = (ws: string) =>
  useQoderWrite(ws, (input: QoderConnectionInput) => api.saveQoderConnection(ws, input))

export const useResumeQoder = (ws: string) =>
  useQoderWrite(ws, (input: QoderConnectionInput) => api.resumeQoderConnection(ws, input))

export const useStopQoder = (ws: string) => useQoderWrite<void>(ws, () => api.stopQoderConnection(ws))

/** The ids name the agents that the person knows to lose their runtime. The server refuses when there are others. */
export function useDisconnectQoder(ws: string) {
  const client = useQueryClient()
  const store = useStoreConnection(ws)
  const families = [qoderKey(ws), runtimeKeys.all(ws), workspaceKeys.agents(ws), agentTaskSnapshotKeys.all(ws)]
  return useWorkspaceMutation({
    mutationFn: (expectedActiveAgentIds: string[]) => api.disconnectQoderConnection(ws, expectedActiveAgentIds),
    onSuccess: store,
    onSettled: () =>
      inRefreshBatch(client, () => families.forEach((family) => refresh(client, family)), { atOnce: true }),
  })
}

/** Has the server try a connection. Nothing is saved. */
export const useCheckQoder = (ws: string) =>
  useWorkspaceMutation<void, Error, QoderConnectionInput, unknown>({
    mutationFn: (input) => api.checkQoderConnection(ws, input),
  })

export interface EnvironmentLookup {
  /** Empty for the stored one. */
  token: string
  baseUrl: string
  signal?: AbortSignal
}

/** The service's environments. They are kept by the screen that asks only, as the answer depends on a token that is being typed. */
export const useQoderEnvironments = (ws: string) =>
  useMutation({
    mutationFn: ({ token, baseUrl, signal }: EnvironmentLookup) =>
      api.listQoderEnvironments(ws, token, baseUrl, signal),
    gcTime: 0,
  })
