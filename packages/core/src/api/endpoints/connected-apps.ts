import { z } from 'zod'
import type { Http } from '../http.ts'
import { readJson } from '../transport.ts'
import { flag, listOf, maybe, number, record, text, textOrNull, texts } from './fields.ts'
import { callsOf, onlySet, orElse, orFail, orUnknown } from './shapes.ts'

/** Whether an app's team account or personal account is meant. */
export type AppScope = 'team' | 'personal'

/**
 * What an agent wants to send to an app. It isn't parsed by zod, which would leave out keys such as `__proto__`: the person who approves
 * must see everything.
 */
const appArguments = z.custom<Record<string, unknown>>(() => true).optional()

/** An agent's request to act through an app, or to have one connected. */
export type AppRequest = z.infer<typeof AppRequestSchema>
export const AppRequestSchema = record({
  id: z.string(),
  /** "action" or "connect". */
  kind: text,
  /** "pending" until it is decided. */
  status: text,
  toolkit_slug: text,
  tool_slug: text,
  action_class: text,
  account_scope: text,
  agent_id: maybe(z.string()),
  issue_id: maybe(z.string()),
  chat_session_id: maybe(z.string()),
  approver_user_id: text,
  can_decide: maybe(z.boolean()),
  adds_app: flag,
  summary: maybe(z.string()),
  arguments: appArguments,
  approved_arguments: appArguments,
  redacted: flag,
  error: maybe(z.string()),
  expires_at: textOrNull,
})
export const AppRequestListSchema = record({ requests: z.array(AppRequestSchema), next_before: textOrNull })
const appRequests = orElse(AppRequestListSchema, { requests: [] })
const decidedRequest = orUnknown(AppRequestSchema)

export type AppAccount = z.infer<typeof AppAccountSchema>
const AppAccountSchema = record({ id: z.string(), toolkit_slug: text, status: text, actions_blocked: flag })

/** An app that an agent can use. */
export type AgentApp = z.infer<typeof AgentAppSchema>
const AgentAppSchema = record({ agent_id: text, toolkit_slug: z.string(), account_scope: text, level: text })
const AgentAppListSchema = record({ apps: z.array(AgentAppSchema) })
// Saves send the whole list. Fails on an invalid response, because a save based on an empty fallback would delete every
// app.
const agentApps = orFail(AgentAppListSchema, 'Invalid agent apps response')

export type AgentAppInput = Omit<AgentApp, 'agent_id'>
const savedAgentApps = orUnknown(AgentAppListSchema)

/** An open request for a team account that nobody has connected yet. */
export type TeamAppRequest = z.infer<typeof TeamAppRequestSchema>
const TeamAppRequestSchema = record({
  toolkit_slug: text,
  /** Agents whose runs need the account. */
  agent_ids: texts,
  /** Members who need it, even if only for one of their runs. */
  requested_by: texts,
  /** Members who explicitly requested it. */
  asked_by: maybe(z.array(z.string())),
})

export type AppsOverview = z.infer<typeof AppsOverviewSchema>
const AppsOverviewSchema = record({
  team: z.array(AppAccountSchema),
  personal: z.array(AppAccountSchema),
  /**
   * The apps of all agents. A response without this field is rejected, because an empty list would wrongly show that no
   * agent uses any app.
   */
  agent_apps: z.array(AgentAppSchema),
  team_requests: listOf(TeamAppRequestSchema),
  can_manage: flag,
  catalog_mode: text,
})

export type AppCatalogEntry = z.infer<typeof AppCatalogEntrySchema>
const AppCatalogEntrySchema = record({
  slug: z.string(),
  name: text,
  logo: text,
  category: text,
  curated: flag,
  connect_method: text,
  recommended_scope: text,
  /** False if the workspace's catalog settings exclude the app. */
  allowed: maybe(z.boolean()),
})
const AppCatalogSchema = record({ apps: z.array(AppCatalogEntrySchema) })

/** One call that an agent made through a connected account. */
export type AppCall = z.infer<typeof AppCallSchema>
const AppCallSchema = record({
  id: z.string(),
  /** The run that made the call. */
  task_id: maybe(z.string()),
  toolkit_slug: text,
  tool_slug: text,
  outcome: text,
  account_scope: text,
  error: maybe(z.string()),
  agent_id: text,
  issue_id: maybe(z.string()),
  created_at: text,
})
const AppCallListSchema = record({ calls: z.array(AppCallSchema) })
const appCalls = orElse(AppCallListSchema, { calls: [] })

/** The agents and runs that stop working when an account is disconnected. */
const AppImpactSchema = record({
  agents: z.array(record({ id: z.string(), name: text, running: flag })),
  active_tasks: number,
})
// A fallback to "nothing is affected" would mislead the person who is about to disconnect it.
const appImpact = orFail(AppImpactSchema, 'Invalid app impact response')

const AppConnectInitSchema = record({ redirect_url: z.string().min(1) })

const stringOrNumber = /"(?:[^"\\]+|\\.)*"|-?\d[\d.eE+-]*/g

/**
 * Parses requests and edited arguments. Unlike `parseReceivedJson`, it doesn't remove direction marks from names and titles, because people
 * must see exactly what the app will get. Numbers that JavaScript can't hold become strings: long account numbers would be rounded, and
 * 1e999 would be sent as `null`.
 */
export const parseExactly = (json: string): unknown =>
  JSON.parse(
    json.replace(stringOrNumber, (found) =>
      // Only checks numbers with 16 or more digits or a three-digit exponent. JavaScript keeps the value of all others.
      /^-?(?:[\d.]{16}|[\d.]+e.?\d{3})/i.test(found) && String(Number(found)) !== found ? `"${found}"` : found,
    ),
  )

export interface AppRule {
  action_class: 'read' | 'write' | 'send' | 'delete' | 'share'
  policy: string
}

export function connectedAppsEndpoints(http: Http) {
  const { open, read, send } = callsOf(http)
  return {
    getAppsOverview: () => read('GET /api/apps', orFail(AppsOverviewSchema, 'Invalid apps overview response')),

    listAppCatalog: () => read('GET /api/apps/catalog', orElse(AppCatalogSchema, { apps: [] })),

    /**
     * Returns the URL at which the person connects the account. It leads back to `returnTo`, a path of the application.
     */
    connectApp: (scope: AppScope, toolkitSlug: string, returnTo?: string) => {
      const label = `POST /api/apps/${scope}/connect`
      return read('POST /api/apps/:scope/connect', orFail(AppConnectInitSchema, `Malformed response from ${label}`), {
        scope,
        body: { toolkit_slug: toolkitSlug, return_to: returnTo || undefined },
        label,
      })
    },

    disconnectApp: (scope: AppScope, connectionId: string) =>
      send('DELETE /api/apps/:scope/:id', { scope, id: connectionId }),

    getTeamAppImpact: (toolkitSlug: string) =>
      read('GET /api/apps/team/:toolkitSlug/impact', appImpact, { toolkitSlug }),

    getPersonalAppImpact: (connectionId: string) =>
      read('GET /api/apps/personal/:connectionId/impact', appImpact, { connectionId }),

    listAgentApps: (agentId: string) => read('GET /api/agents/:agentId/apps', agentApps, { agentId }),

    /** Replaces the agent's whole list. */
    updateAgentApps: (agentId: string, data: { apps: AgentAppInput[] }) =>
      read('PUT /api/agents/:agentId/apps', savedAgentApps, { agentId, body: data }),

    /** Asks the workspace's admins for a team account of the app, for an agent that needs it or in general. */
    requestTeamApp: (toolkitSlug: string, agentId?: string) =>
      send('POST /api/apps/team/:toolkitSlug/requests', { toolkitSlug, body: { agent_id: agentId || undefined } }),

    /** Admins decline all open requests for the team account. Members withdraw their own. */
    dismissTeamAppRequests: (toolkitSlug: string) =>
      send('DELETE /api/apps/team/:toolkitSlug/requests', { toolkitSlug }),

    listAppActivity: (toolkitSlug: string, scope: AppScope) =>
      read('GET /api/apps/:scope/:toolkitSlug/activity', appCalls, { scope, toolkitSlug }),

    listIssueAppCalls: (issueId: string) => read('GET /api/issues/:issueId/app-calls', appCalls, { issueId }),

    /**
     * The first page has all pending requests and the latest decided ones. `before` is the previous page's cursor for
     * older ones.
     */
    listAppRequests: async (params: { issue_id?: string; chat_session_id?: string; before?: string | null } = {}) => {
      const { issue_id, chat_session_id, before } = params
      const response = await open('GET /api/app-requests', { query: onlySet({ issue_id, chat_session_id, before }) })
      return appRequests(await readJson(response, parseExactly), 'GET /api/app-requests')
    },

    approveAppRequest: (requestId: string, changedArguments?: Record<string, unknown>) =>
      read('POST /api/app-requests/:id/approve', decidedRequest, {
        id: requestId,
        body: { arguments: changedArguments },
      }),

    rejectAppRequest: (requestId: string, reason?: string) =>
      read('POST /api/app-requests/:id/reject', decidedRequest, { id: requestId, body: { reason } }),

    updateAppRules: (toolkitSlug: string, scope: AppScope, rules: AppRule[]) =>
      send('PUT /api/apps/:scope/:toolkitSlug/rules', { scope, toolkitSlug, body: { rules } }),

    updateAppSettings: (settings: { catalog_mode: string; allowed_toolkits: string[] }) =>
      send('PUT /api/apps/settings', { body: settings }),
  }
}
