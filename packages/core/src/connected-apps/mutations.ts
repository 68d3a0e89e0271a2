import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { AgentApp, AgentAppInput, AppScope, AppsOverview } from '../api/endpoints/connected-apps.ts'
import { refresh } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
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
  const withChange = (apps: readonly AgentApp[], change: AgentAppsChange): AgentApp[] =>
    change(apps.map(toAgentAppInput)).map((app) => ({ ...app, agent_id: agentId }))

  return useWorkspaceMutation({
    // Saves of one agent run one after another, so that each reads the list that the previous one has saved.
    scope: { id: `agent-apps ${ws} ${agentId}` },
    async mutationFn(change: AgentAppsChange) {
      // The request replaces the whole list, and the cached list can be outdated after a lost connection.
      const { apps } = await api.listAgentApps(agentId)
      return api.updateAgentApps(agentId, { apps: change(apps.map(toAgentAppInput)) })
    },
    onMutate: (change) => [
      beginEntryWrite<AgentApp[]>(
        client,
        connectedAppsKeys.agentApps(ws, agentId),
        (held) => held && withChange(held, change),
      ),
      beginEntryWrite<AppsOverview>(client, connectedAppsKeys.overview(ws), (held) => {
        if (!held) return held
        const { own = [], others = [] } = Object.groupBy(held.agent_apps, (app) =>
          app.agent_id === agentId ? 'own' : 'others',
        )
        return { ...held, agent_apps: [...others, ...withChange(own, change)] }
      }),
    ],
    onError: (_error, _change, writes) => writes?.forEach((write) => write.undo()),
    onSettled(_saved, _error, _change, writes) {
      writes?.forEach((write) => write.end())
      // Agent records contain a list of toolkits that the server derives from their apps.
      refresh(client, workspaceKeys.agents(ws))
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
