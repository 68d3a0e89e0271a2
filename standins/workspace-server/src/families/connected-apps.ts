import { randomBytes } from 'node:crypto'
import type { AgentApp, TeamAppRequest } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { accounts, type StoredAppAccount } from '../apps/accounts.ts'
import { appCatalog, isInCatalog } from '../apps/catalog.ts'
import {
  appRequests,
  insertRequest,
  isTeamRequest,
  mayDecideForTeam,
  settleConnectRequests,
  settleRequest,
  type StoredAppRequest,
} from '../apps/requests.ts'
import { atLeast, type OpenCall, type WorkspaceCall } from '../engine/call.ts'
import { list, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, remove } from '../engine/write.ts'
import { findIssue } from '../issues/issue.ts'
import { appCallsOf, callsThrough } from '../runs/app-calls.ts'
import { openStates } from '../runs/task.ts'
import { agents, type StoredAgent } from './agents.ts'

/** Which apps a workspace allows its agents to use. */
interface Settings extends Stored {
  workspace_id: string
  catalog_mode: string
  allowed_toolkits: string[]
}
export const appSettings = records<Settings>('app_settings', 'catalog')
const settingsOf = ({ store, workspace }: WorkspaceCall) => appSettings.list(store, { workspaceId: workspace.id })[0]

const accountsOf = ({ store, workspace, userId }: WorkspaceCall, scope: string) =>
  accounts
    .list(store, { workspaceId: workspace.id })
    .filter(({ owner_id }) => (scope === 'team' ? !owner_id : owner_id === userId))

const scopeOf = (call: WorkspaceCall): string => {
  const scope = call.params['scope'] ?? ''
  if (scope !== 'team' && scope !== 'personal') return gone('account')
  return scope === 'team' && !atLeast(call, 'admin') ? forbidden('manage the team’s accounts') : scope
}

const connected = (call: WorkspaceCall, scope: string) =>
  accountsOf(call, scope)
    .filter(({ status }) => status !== 'pending')
    .map(({ id, toolkit_slug, status, actions_blocked = false }) => ({ id, toolkit_slug, status, actions_blocked }))

const allAgents = ({ store, workspace }: WorkspaceCall) =>
  agents.list(store, { workspaceId: workspace.id, archived: false }).filter(({ is_hidden }) => !is_hidden)
const appsOf = ({ id, apps = [] }: StoredAgent) => apps.map((app) => ({ ...app, agent_id: id }))

function connect(call: WorkspaceCall) {
  const scope = scopeOf(call)
  const { toolkit_slug } = readFields({ toolkit_slug: text(1), return_to: optional(text(0)) }, call.body, true)
  if (!isInCatalog(call.store, toolkit_slug)) return gone('app')
  const ticket = randomBytes(18).toString('base64url')
  insert<StoredAppAccount>(call, accounts, {
    workspace_id: call.workspace.id,
    ...(scope === 'personal' && { owner_id: call.userId }),
    toolkit_slug,
    status: 'pending',
    ticket,
  })
  return { redirect_url: `${call.store.baseUrl}/practice-apps/connect/${ticket}` }
}

/** Simulates the external service's authorisation page. With `?refuse` the user declines. */
function agree({ store, params, query }: OpenCall) {
  const account = accounts.list(store).find(({ ticket }) => ticket !== undefined && ticket === params['ticket'])
  if (!account) return gone('account')
  if (query.has('refuse')) {
    accounts.remove(store, account)
    return new Response('Not connected. You can close this page and go back to the application.\n')
  }
  store.commit(() => {
    const same = accounts
      .list(store, { workspaceId: account.workspace_id })
      .filter(
        ({ id, owner_id, toolkit_slug }) =>
          id !== account.id && owner_id === account.owner_id && toolkit_slug === account.toolkit_slug,
      )
    for (const older of same) accounts.remove(store, older)
    change({ store }, accounts, account.id, {
      fields: () => ({ status: 'active' as const, ticket: undefined }),
    })
    settleConnectRequests({ store }, account)
  })
  return new Response('Connected. You can close this page and go back to the application.\n')
}

function impact(call: WorkspaceCall, uses: (app: AgentApp) => boolean) {
  const using = allAgents(call).filter((agent) => appsOf(agent).some((app) => uses(app)))
  const running = new Map(
    call.store.db
      .all<{ agent_id: string; count: number }>(
        `SELECT agent_id, count(*) AS count FROM tasks
         WHERE workspace_id = ? AND status IN (SELECT value FROM json_each(?)) GROUP BY agent_id`,
        [call.workspace.id, JSON.stringify(openStates)],
      )
      .map(({ agent_id, count }) => [agent_id, count]),
  )
  return {
    agents: using.map(({ id, name }) => ({ id, name, running: running.has(id) })),
    active_tasks: using.reduce((sum, { id }) => sum + (running.get(id) ?? 0), 0),
  }
}

/** Whether the request comes from a run, not from a member. */
const isOfRun = ({ issue_id, chat_session_id }: StoredAppRequest) => Boolean(issue_id || chat_session_id)

const teamRequestsFor = (store: Store, workspaceId: string, slug: string) =>
  appRequests.list(store, { workspaceId }).filter((held) => isTeamRequest(held) && held.toolkit_slug === slug)

function teamRequests({ store, workspace }: WorkspaceCall): TeamAppRequest[] {
  const bySlug: Record<string, StoredAppRequest[]> = {}
  for (const held of appRequests.list(store, { workspaceId: workspace.id }).filter(isTeamRequest))
    (bySlug[held.toolkit_slug ?? ''] ??= []).push(held)
  const membersOf = (of: StoredAppRequest[]) => [...new Set(of.map(({ owner_id }) => owner_id))]
  return Object.entries(bySlug).map(([toolkit_slug, all]) => ({
    toolkit_slug,
    agent_ids: [...new Set(all.filter(isOfRun).flatMap(({ agent_id }) => agent_id ?? []))],
    requested_by: membersOf(all),
    asked_by: membersOf(all.filter((held) => !isOfRun(held))),
  }))
}

function askForTeamAccount(call: WorkspaceCall): void {
  const { store, workspace, userId } = call
  const slug = call.params['toolkitSlug'] ?? ''
  const { agent_id } = readFields({ agent_id: optional(text(1)) }, call.body, true) as { agent_id?: string }
  if (!isInCatalog(store, slug)) gone('app')
  if (agent_id && !allAgents(call).some(({ id }) => id === agent_id)) gone('agent')
  const hasAsked = teamRequestsFor(store, workspace.id, slug).some((held) => held.owner_id === userId && !isOfRun(held))
  if (!hasAsked)
    insertRequest(call, { kind: 'connect', toolkit_slug: slug, account_scope: 'team', ...(agent_id && { agent_id }) })
}

function dismissTeamRequests(call: WorkspaceCall): void {
  const isAdmin = atLeast(call, 'admin')
  for (const held of teamRequestsFor(call.store, call.workspace.id, call.params['toolkitSlug'] ?? ''))
    if (isAdmin || (held.owner_id === call.userId && !isOfRun(held)))
      settleRequest(call, held.id, { status: isAdmin ? 'rejected' : 'cancelled' })
}

function showRequest(call: WorkspaceCall, held: StoredAppRequest) {
  // Only the user who decides can see what would be sent.
  const isRedacted = held.kind === 'action' && held.owner_id !== call.userId
  return {
    ...held,
    ...(isRedacted && { redacted: true, arguments: {}, approved_arguments: undefined }),
    approver_user_id: held.owner_id,
    ...(held.kind === 'connect' && held.account_scope === 'team' && { can_decide: mayDecideForTeam(call) }),
  }
}

function listRequests(call: WorkspaceCall) {
  const [issue, chat] = [call.query.get('issue_id'), call.query.get('chat_session_id')]
  const concernsCaller = (held: StoredAppRequest) =>
    held.owner_id === call.userId || (isTeamRequest(held) && mayDecideForTeam(call))
  const found = appRequests
    .list(call.store, { workspaceId: call.workspace.id })
    .filter((held) =>
      issue || chat
        ? (!issue || held.issue_id === issue) && (!chat || held.chat_session_id === chat)
        : concernsCaller(held),
    )
    .toReversed()
  const isPending = ({ status }: StoredAppRequest) => status === 'pending'
  const latestDecided = found.filter((held) => !isPending(held)).slice(0, 20)
  return {
    requests: [...found.filter(isPending), ...latestDecided].map((held) => showRequest(call, held)),
    next_before: null,
  }
}

function decide(call: WorkspaceCall, decision: Partial<StoredAppRequest>) {
  const held = findHere(call, appRequests)
  if (held.status !== 'pending') refuse(409, 'This request has been decided already.', { code: 'request_decided' })
  const isForTeam = isTeamRequest(held)
  if (held.owner_id !== call.userId && !(isForTeam && mayDecideForTeam(call))) forbidden('decide about this request')
  if (decision.status === 'approved') {
    const scope = held.account_scope ?? 'personal'
    const slug = held.toolkit_slug
    if (
      held.kind &&
      slug &&
      !accountsOf(call, scope).some((one) => one.toolkit_slug === slug && one.status === 'active')
    )
      refuse(409, 'Connect the account first.', { code: 'account_not_connected' })
    const agent = held.adds_app && held.agent_id ? agents.find(call.store, held.agent_id) : undefined
    if (agent && slug && !agent.apps?.some(({ toolkit_slug }) => toolkit_slug === slug))
      saveApps(call, agent, [...(agent.apps ?? []), { toolkit_slug: slug, account_scope: scope, level: 'write' }])
  }
  return showRequest(call, settleRequest(call, held.id, decision))
}

const saveApps = (call: WorkspaceCall, { id }: StoredAgent, apps: NonNullable<StoredAgent['apps']>) =>
  change(call, agents, id, {
    workspaceId: call.workspace.id,
    fields: () => ({ apps }),
    announce: (agent) => [{ type: 'agent:updated', payload: { agent_id: agent.id } }],
  })

function updateAgentApps(call: WorkspaceCall) {
  const { apps } = readFields({ apps: list(record) }, call.body, true) as { apps: Record<string, unknown>[] }
  const fields = { toolkit_slug: text(1), account_scope: oneOf('team', 'personal'), level: oneOf('read', 'write') }
  const next = apps.map((app) => readFields(fields, app, true)) as NonNullable<StoredAgent['apps']>
  const agent = allAgents(call).find(({ id }) => id === call.params['id'])
  if (!agent) return gone('agent')
  const isAdmin = atLeast(call, 'admin')
  if (agent.owner_id !== call.userId && !isAdmin) forbidden('change this agent')
  const ofTeam = (of: StoredAgent['apps'] = []) =>
    of.flatMap(({ account_scope, toolkit_slug }) => (account_scope === 'team' ? toolkit_slug : [])).toSorted()
  if (!isAdmin && ofTeam(next).join(' ') !== ofTeam(agent.apps).join(' '))
    forbidden('give agents the team’s accounts, or take them away')
  return { apps: appsOf(saveApps(call, agent, next)) }
}

export const connectedAppRoutes = [
  forMembers('GET /api/apps', (call) => ({
    team: connected(call, 'team'),
    personal: connected(call, 'personal'),
    agent_apps: allAgents(call).flatMap((agent) => appsOf(agent)),
    team_requests: teamRequests(call),
    can_manage: atLeast(call, 'admin'),
    catalog_mode: settingsOf(call)?.catalog_mode ?? 'all',
  })),
  forMembers('GET /api/apps/catalog', (call) => {
    const { catalog_mode = 'all', allowed_toolkits = [] } = settingsOf(call) ?? {}
    const isAllowed = (slug: string) => catalog_mode === 'all' || allowed_toolkits.includes(slug)
    return { apps: appCatalog(call.store).map((app) => ({ ...app, allowed: isAllowed(app.slug) })) }
  }),
  forMembers('POST /api/apps/:scope/connect', connect),
  open('GET /practice-apps/connect/:ticket', agree),
  forMembers('DELETE /api/apps/:scope/:accountId', (call) => {
    const held = accountsOf(call, scopeOf(call)).find(({ id }) => id === call.params['accountId'])
    remove(call, accounts, held?.id ?? '', {})
  }),
  forMembers('POST /api/apps/team/:toolkitSlug/requests', askForTeamAccount),
  forMembers('DELETE /api/apps/team/:toolkitSlug/requests', dismissTeamRequests),
  forMembers('GET /api/apps/team/:toolkitSlug/impact', (call) =>
    impact(call, (app) => app.account_scope === 'team' && app.toolkit_slug === call.params['toolkitSlug']),
  ),
  forMembers('GET /api/apps/personal/:connectionId/impact', (call) => {
    const held = accountsOf(call, 'personal').find(({ id }) => id === call.params['connectionId'])
    return impact(call, (app) => app.account_scope === 'personal' && app.toolkit_slug === held?.toolkit_slug)
  }),
  forMembers('GET /api/apps/:scope/:toolkitSlug/activity', (call) => ({
    calls: callsThrough(call, scopeOf(call), call.params['toolkitSlug'] ?? ''),
  })),
  forMembers('GET /api/issues/:id/app-calls', (call) => ({
    calls: appCallsOf(call, findIssue(call, call.params['id'] ?? '').id),
  })),
  forMembers('PUT /api/apps/:scope/:toolkitSlug/rules', (call) => {
    const { rules } = readFields({ rules: list(record) }, call.body, true) as { rules: { policy: string }[] }
    const held = accountsOf(call, scopeOf(call)).find(({ toolkit_slug }) => toolkit_slug === call.params['toolkitSlug'])
    const actions_blocked = rules.some(({ policy }) => policy !== 'allow')
    change(call, accounts, held?.id ?? '', { fields: () => ({ actions_blocked }) })
  }),
  forAdmins('PUT /api/apps/settings', (call) => {
    const fields = readFields({ catalog_mode: text(1), allowed_toolkits: list(text(1)) }, call.body, true) as Pick<
      Settings,
      'catalog_mode' | 'allowed_toolkits'
    >
    const held = settingsOf(call)
    if (held) change(call, appSettings, held.id, { fields: () => fields })
    else insert<Settings>(call, appSettings, { workspace_id: call.workspace.id, ...fields })
  }),

  forMembers('GET /api/agents/:id/apps', (call) => {
    const agent = allAgents(call).find(({ id }) => id === call.params['id'])
    return agent ? { apps: appsOf(agent) } : gone('agent')
  }),
  forMembers('PUT /api/agents/:id/apps', updateAgentApps),

  forMembers('GET /api/app-requests', listRequests),
  forMembers('POST /api/app-requests/:id/approve', (call) => {
    const input = readFields({ arguments: optional(record) }, call.body, true) as Pick<StoredAppRequest, 'arguments'>
    return decide(call, { status: 'approved', ...(input.arguments && { approved_arguments: input.arguments }) })
  }),
  forMembers('POST /api/app-requests/:id/reject', (call) => {
    const { reason } = readFields({ reason: optional(text(0, 2000)) }, call.body, true) as { reason?: string }
    return decide(call, { status: 'rejected', ...(reason && { error: reason }) })
  }),
]
