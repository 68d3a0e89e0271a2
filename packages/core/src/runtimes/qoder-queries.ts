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

/**
 * The workspace's connection to the hosted agents. There is no event for changes, so it is polled while a component
 * uses it.
 */
export const qoderOptions = (ws: string) =>
  queryOptions({
    queryKey: qoderKey(ws),
    queryFn: () => api.getQoderConnection(ws),
    enabled: ws !== '',
    refetchInterval: 5000,
  })

/** The hosted agents that are available with the stored connection. */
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

/** Writes the saved connection to the cache. */
function useStoreConnection(ws: string) {
  const client = useQueryClient()
  return (saved: QoderConnection) => {
    // A running request could restore the old record.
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

type QoderChange = QoderConnectionInput | ((saved: QoderConnection) => QoderConnectionInput)

/**
 * Sends the connection. The request replaces all of its settings. To change only some, pass a function: it receives a
 * freshly fetched connection, because the cached one may lack a colleague's change.
 */
function useQoderChange(ws: string, send: (input: QoderConnectionInput) => Promise<QoderConnection>) {
  const client = useQueryClient()
  return useQoderWrite(ws, async (change: QoderChange) =>
    send(
      typeof change === 'function' ? change(await client.fetchQuery({ ...qoderOptions(ws), staleTime: 0 })) : change,
    ),
  )
}

export const useSaveQoder = (ws: string) => useQoderChange(ws, (input) => api.saveQoderConnection(ws, input))

export const useResumeQoder = (ws: string) => useQoderChange(ws, (input) => api.resumeQoderConnection(ws, input))

export const useStopQoder = (ws: string) => useQoderWrite<void>(ws, () => api.stopQoderConnection(ws))

/**
 * Removes the connection to the hosted agents. Takes the ids of the agents that the person has confirmed will lose
 * their runtime. The server refuses if there are others.
 */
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

/** Tests a connection without saving it. */
export const useCheckQoder = (ws: string) =>
  useWorkspaceMutation<void, Error, QoderConnectionInput, unknown>({
    mutationFn: (input) => api.checkQoderConnection(ws, input),
  })

export interface EnvironmentLookup {
  /** Empty to use the stored token. */
  token: string
  baseUrl: string
  signal?: AbortSignal
}

/** The service's environments. Not cached, because the response depends on a token that is being typed. */
export const useQoderEnvironments = (ws: string) =>
  useMutation({
    mutationFn: ({ token, baseUrl, signal }: EnvironmentLookup) =>
      api.listQoderEnvironments(ws, token, baseUrl, signal),
  })
