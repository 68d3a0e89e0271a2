import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { AgentApp, AgentAppInput, AppScope, AppsOverview } from '../api/endpoints/connected-apps.ts'
import { inRefreshBatch, interruptFetches, readEntry, refresh, writeEntry } from '../cache/entries.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { CLASSES } from './accounts.ts'
import { toAgentAppInput } from './agent-apps.ts'
import { connectedAppsKeys } from './keys.ts'

/** Applies a person's change to an agent's list of apps. Returns the whole list. */
export type AgentAppsChange = (apps: readonly AgentAppInput[]) => AgentAppInput[]

/** Changes an agent's apps, and shows the change before the server has responded. */
export function useUpdateAgentApps(agentId: string) {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const overviewKey = connectedAppsKeys.overview(ws)
  const listKey = connectedAppsKeys.agentApps(ws, agentId)
  const savesInWorkspace = ['agent-apps', ws]
  const savesOfAgent = [...savesInWorkspace, agentId]

  const withChange = (apps: readonly AgentApp[], change: AgentAppsChange): AgentApp[] =>
    change(apps.map(toAgentAppInput)).map((app) => ({ ...app, agent_id: agentId }))
  const writeToOverview = (apps: AgentApp[]) =>
    writeEntry<AppsOverview>(
      client,
      overviewKey,
      (held) =>
        held && {
          ...held,
          agent_apps: [...held.agent_apps.filter(({ agent_id }) => agent_id !== agentId), ...apps],
        },
    )
  /** Whether another save with this key is running or queued. */
  const hasOtherSave = (mutationKey: string[]) => client.isMutating({ mutationKey }) > 1

  return useWorkspaceMutation({
    mutationKey: savesOfAgent,
    // Saves of one agent run one after another, so that each reads the list that the previous one has saved.
    scope: { id: savesOfAgent.join(' ') },
    async mutationFn(change: AgentAppsChange) {
      // The request replaces the whole list, and the cached list can be outdated after a lost connection.
      const { apps } = await api.listAgentApps(agentId)
      return api.updateAgentApps(agentId, { apps: change(apps.map(toAgentAppInput)) })
    },
    onMutate(change) {
      interruptFetches(client, [overviewKey, listKey])
      const overview = readEntry(client, overviewKey) as AppsOverview | undefined
      const previous = {
        inOverview: overview?.agent_apps.filter(({ agent_id }) => agent_id === agentId),
        list: readEntry(client, listKey) as AgentApp[] | undefined,
      }
      if (previous.inOverview) writeToOverview(withChange(previous.inOverview, change))
      writeEntry<AgentApp[]>(client, listKey, (held) => held && withChange(held, change))
      return previous
    },
    onSuccess(saved) {
      // A later save of this agent has already written its list to the cache. Neither this response nor a rollback may
      // overwrite it.
      if (hasOtherSave(savesOfAgent)) return
      if (saved) {
        writeToOverview(saved.apps)
        writeEntry<AgentApp[]>(client, listKey, saved.apps)
      } else refresh(client, listKey, { exact: true })
    },
    onError(_error, _input, previous) {
      if (hasOtherSave(savesOfAgent)) return
      if (previous?.inOverview) writeToOverview(previous.inOverview)
      if (previous?.list) writeEntry<AgentApp[]>(client, listKey, previous.list)
      refresh(client, listKey, { exact: true })
    },
    onSettled() {
      if (hasOtherSave(savesInWorkspace)) return
      inRefreshBatch(
        client,
        () => {
          refresh(client, overviewKey, { exact: true })
          // Agent records contain a list of toolkits that the server derives from their apps.
          refresh(client, workspaceKeys.agents(ws))
        },
        { atOnce: true },
      )
    },
  })
}

/** Which saved restriction to lift: that of the workspace's catalog, or that of one account. */
export type RestoredAccess = { catalog: true } | { slug: string; scope: AppScope }

export const useRestoreAppAccess = () =>
  useRefreshingMutation(
    (target: RestoredAccess) =>
      'catalog' in target
        ? api.updateAppSettings({ catalog_mode: 'all', allowed_toolkits: [] })
        : api.updateAppRules(
            target.slug,
            target.scope,
            CLASSES.map((action_class) => ({ action_class, policy: 'allow' })),
          ),
    [connectedAppsKeys.all(useWorkspaceId())],
  )

export type AppRequestDecision =
  | { id: string; decision: 'approve'; arguments?: Record<string, unknown> }
  | { id: string; decision: 'reject'; reason?: string }

export const useDecideAppRequest = () =>
  useRefreshingMutation(
    (request: AppRequestDecision) =>
      request.decision === 'approve'
        ? api.approveAppRequest(request.id, request.arguments)
        : api.rejectAppRequest(request.id, request.reason),
    [connectedAppsKeys.requests(useWorkspaceId())],
  )

/** A request for a team account is listed both in the overview and among the app requests. */
const useTeamRequestMutation = <Variables>(call: (variables: Variables) => Promise<void>) => {
  const ws = useWorkspaceId()
  return useRefreshingMutation(call, [connectedAppsKeys.overview(ws), connectedAppsKeys.requests(ws)])
}

/** Asks the admins for a team account of an app, for the agent that needs it if there is one. */
export const useRequestTeamApp = () =>
  useTeamRequestMutation(({ slug, agentId }: { slug: string; agentId?: string }) => api.requestTeamApp(slug, agentId))

/** A manager declines every standing request for the app's team account; a member withdraws their own. */
export const useDismissTeamAppRequests = () =>
  useTeamRequestMutation((slug: string) => api.dismissTeamAppRequests(slug))

/**
 * Disconnects an account from an app. Takes the connection's id. Refetches everything about apps, since disconnecting
 * also changes what agents can use.
 */
const useDisconnectApp = (scope: AppScope) =>
  useRefreshingMutation(
    (connectionId: string) => api.disconnectApp(scope, connectionId),
    [connectedAppsKeys.all(useWorkspaceId())],
  )
export const useDisconnectTeamApp = () => useDisconnectApp('team')
export const useDisconnectPersonalApp = () => useDisconnectApp('personal')
