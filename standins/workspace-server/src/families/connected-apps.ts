import { randomBytes } from 'node:crypto'
import type { AgentApp, TeamAppRequest } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { atLeast, type OpenCall, type WorkspaceCall } from '../engine/call.ts'
import { list, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, remove, type Writer } from '../engine/write.ts'
import { findIssue } from '../issues/issue.ts'
import { appCallsOf } from '../runs/app-calls.ts'
import { openStates } from '../runs/runs.ts'
import { agents, type StoredAgent } from './agents.ts'

/** Apps of this server's own, to go through connecting, asking and deciding. Nothing is behind them. */
const catalog = [
  { slug: 'practice_calendar', name: 'Practice calendar', category: 'Planning' },
  { slug: 'practice_mail', name: 'Practice mail', category: 'Messages' },
  { slug: 'practice_tables', name: 'Practice tables', category: 'Data' },
].map((app) => ({ ...app, logo: '', curated: true, connect_method: 'redirect', recommended_scope: 'team' }))

/** A team's account has no owner. */
interface Account extends Stored {
  workspace_id: string
  toolkit_slug: string
  status: 'pending' | 'active'
  actions_blocked?: boolean
  /** Opens the page on which the person agrees. It serves once. */
  ticket?: string
}
const accounts = records<Account>('app_account', 'account')

interface Request extends Stored {
  workspace_id: string
  /** The member it waits on; for a member's own request for a team account, that member. */
  owner_id: string
  kind?: 'action' | 'connect'
  status: string
  toolkit_slug?: string
  account_scope?: 'team' | 'personal'
  agent_id?: string
  issue_id?: string
  chat_session_id?: string
  arguments?: Record<string, unknown>
}
const requests = records<Request>('app_request', 'request')

const accountsOf = ({ store, workspace, userId }: WorkspaceCall, scope: string) =>
  accounts
    .list(store, { workspaceId: workspace.id })
    .filter(({ owner_id }) => (scope === 'team' ? !owner_id : owner_id === userId))

const scopeOf = (call: WorkspaceCall): string => {
  const scope = call.params['scope'] ?? ''
  if (scope !== 'team' && scope !== 'personal') return gone('account')
  return scope === 'team' && !atLeast(call, 'admin') ? forbidden('manage the team’s accounts') : scope
}

const showAccount = ({ id, toolkit_slug, status, actions_blocked = false }: Account) => ({
  id,
  toolkit_slug,
  status,
  actions_blocked,
})
const connected = (call: WorkspaceCall, scope: string) =>
  accountsOf(call, scope)
    .filter(({ status }) => status === 'active')
    .map((account) => showAccount(account))

const allAgents = ({ store, workspace }: WorkspaceCall) =>
  agents.list(store, { workspaceId: workspace.id, archived: false }).filter(({ is_hidden }) => !is_hidden)
const appsOf = ({ id, apps = [] }: StoredAgent) => apps.map((app) => ({ ...app, agent_id: id }))

function connect(call: WorkspaceCall) {
  const scope = scopeOf(call)
  const { toolkit_slug } = readFields({ toolkit_slug: text(1) }, call.body, true)
  if (!catalog.some(({ slug }) => slug === toolkit_slug)) return gone('app')
  const ticket = randomBytes(18).toString('base64url')
  insert<Account>(call, accounts, {
    workspace_id: call.workspace.id,
    ...(scope === 'personal' && { owner_id: call.userId }),
    toolkit_slug: toolkit_slug as string,
    status: 'pending',
    ticket,
  })
  return { redirect_url: `${call.store.baseUrl}/practice-apps/connect/${ticket}` }
}

/** Stands for the page of the outside service. */
function agree({ store, params }: OpenCall) {
  const account = accounts.list(store).find(({ ticket }) => ticket !== undefined && ticket === params['ticket'])
  if (!account) return gone('account')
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
    if (!account.owner_id) settleTeamRequests({ store }, account.workspace_id, account.toolkit_slug, 'approved')
  })
  return new Response('Connected. You can close this page and go back to the application.\n')
}

function impact(call: WorkspaceCall, uses: (app: AgentApp) => boolean) {
  const using = allAgents(call).filter((agent) => appsOf(agent).some((app) => uses(app)))
  const running = new Set(
    call.store.db
      .all<{ agent_id: string }>(
        'SELECT agent_id FROM tasks WHERE workspace_id = ? AND status IN (SELECT value FROM json_each(?))',
        [call.workspace.id, JSON.stringify(openStates)],
      )
      .map(({ agent_id }) => agent_id),
  )
  const shown = using.map(({ id, name }) => ({ id, name, running: running.has(id) }))
  return { agents: shown, active_tasks: shown.filter((agent) => agent.running).length }
}

const isTeamRequest = ({ kind, account_scope, status }: Request) =>
  kind === 'connect' && account_scope === 'team' && status === 'pending'
/** A run waits for the account, rather than a member who asked for it. */
const isOfRun = ({ issue_id, chat_session_id }: Request) => Boolean(issue_id || chat_session_id)

const teamRequestsFor = (store: Store, workspaceId: string, slug: string) =>
  requests.list(store, { workspaceId }).filter((held) => isTeamRequest(held) && held.toolkit_slug === slug)

function settleTeamRequests(
  by: Writer,
  workspaceId: string,
  slug: string,
  status: string,
  only: (held: Request) => boolean = () => true,
) {
  for (const held of teamRequestsFor(by.store, workspaceId, slug).filter(only))
    change(by, requests, held.id, {
      fields: () => ({ status }),
      announce: ({ issue_id }) => [
        { type: 'app_request:changed', payload: { ...(issue_id && { issue_id }) }, workspaceId },
      ],
    })
}

function teamRequests({ store, workspace }: WorkspaceCall): TeamAppRequest[] {
  const bySlug: Record<string, Request[]> = {}
  for (const held of requests.list(store, { workspaceId: workspace.id }).filter(isTeamRequest))
    (bySlug[held.toolkit_slug ?? ''] ??= []).push(held)
  const membersOf = (of: Request[]) => [...new Set(of.map(({ owner_id }) => owner_id))]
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
  if (!catalog.some((app) => app.slug === slug)) gone('app')
  if (agent_id && !allAgents(call).some(({ id }) => id === agent_id)) gone('agent')
  const hasAsked = teamRequestsFor(store, workspace.id, slug).some((held) => held.owner_id === userId && !isOfRun(held))
  if (hasAsked) return
  insert<Request>(
    call,
    requests,
    {
      workspace_id: workspace.id,
      owner_id: userId,
      kind: 'connect',
      status: 'pending',
      toolkit_slug: slug,
      account_scope: 'team',
      agent_id,
    },
    () => [{ type: 'app_request:changed', payload: {} }],
  )
}

const showRequest = (call: WorkspaceCall, held: Request) => ({
  ...held,
  approver_user_id: held.owner_id,
  ...(held.kind === 'connect' && held.account_scope === 'team' && { can_decide: atLeast(call, 'admin') }),
})

function decide(call: WorkspaceCall, decision: object) {
  const held = findHere(call, requests)
  if (held.status !== 'pending') refuse(409, 'This request has been decided already.', { code: 'request_decided' })
  return change(call, requests, held.id, {
    may: ({ owner_id }) => owner_id === call.userId || atLeast(call, 'admin'),
    fields: () => decision,
    announce: ({ issue_id }) => [{ type: 'app_request:changed', payload: { ...(issue_id && { issue_id }) } }],
  })
}

export const connectedAppRoutes = [
  forMembers('GET /api/apps', (call) => ({
    team: connected(call, 'team'),
    personal: connected(call, 'personal'),
    agent_apps: allAgents(call).flatMap((agent) => appsOf(agent)),
    team_requests: teamRequests(call),
    can_manage: atLeast(call, 'admin'),
    catalog_mode: 'all',
  })),
  forMembers('GET /api/apps/catalog', () => ({ apps: catalog })),
  forMembers('POST /api/apps/:scope/connect', connect),
  open('GET /practice-apps/connect/:ticket', agree),
  forMembers('DELETE /api/apps/:scope/:accountId', (call) => {
    const held = accountsOf(call, scopeOf(call)).find(({ id }) => id === call.params['accountId'])
    remove(call, accounts, held?.id ?? '', {})
  }),
  forMembers('POST /api/apps/team/:toolkitSlug/requests', askForTeamAccount),
  forMembers('DELETE /api/apps/team/:toolkitSlug/requests', (call) => {
    const slug = call.params['toolkitSlug'] ?? ''
    if (atLeast(call, 'admin')) settleTeamRequests(call, call.workspace.id, slug, 'rejected')
    else
      settleTeamRequests(
        call,
        call.workspace.id,
        slug,
        'cancelled',
        (held) => held.owner_id === call.userId && !isOfRun(held),
      )
  }),
  forMembers('GET /api/apps/team/:toolkitSlug/impact', (call) =>
    impact(call, (app) => app.account_scope === 'team' && app.toolkit_slug === call.params['toolkitSlug']),
  ),
  forMembers('GET /api/apps/personal/:connectionId/impact', (call) => {
    const held = accountsOf(call, 'personal').find(({ id }) => id === call.params['connectionId'])
    return impact(call, (app) => app.account_scope === 'personal' && app.toolkit_slug === held?.toolkit_slug)
  }),
  forMembers('GET /api/apps/:scope/:toolkitSlug/activity', () => ({ calls: [] })),
  forMembers('GET /api/issues/:id/app-calls', (call) => ({
    calls: appCallsOf(call, findIssue(call, call.params['id'] ?? '').id),
  })),
  forMembers('PUT /api/apps/:scope/:toolkitSlug/rules', (call) => {
    const { rules } = readFields({ rules: list(record) }, call.body, true) as { rules: { policy: string }[] }
    const held = accountsOf(call, scopeOf(call)).find(({ toolkit_slug }) => toolkit_slug === call.params['toolkitSlug'])
    const actions_blocked = rules.some(({ policy }) => policy !== 'allow')
    change(call, accounts, held?.id ?? '', { fields: () => ({ actions_blocked }) })
  }),
  // Everything in the catalog is open to everyone here.
  forAdmins('PUT /api/apps/settings', () => undefined),

  forMembers('GET /api/agents/:id/apps', (call) => {
    const agent = allAgents(call).find(({ id }) => id === call.params['id'])
    return agent ? { apps: appsOf(agent) } : gone('agent')
  }),
  forMembers('PUT /api/agents/:id/apps', (call) => {
    const { apps } = readFields({ apps: list(record) }, call.body, true) as { apps: Record<string, unknown>[] }
    const fields = { toolkit_slug: text(1), account_scope: oneOf('team', 'personal'), level: oneOf('read', 'write') }
    const next = apps.map((app) => readFields(fields, app, true)) as StoredAgent['apps']
    const agent = change(call, agents, call.params['id'] ?? '', {
      workspaceId: call.workspace.id,
      may: ({ owner_id }) => owner_id === call.userId || atLeast(call, 'admin'),
      fields: () => ({ apps: next }),
      announce: ({ id }) => [{ type: 'agent:updated', payload: { agent_id: id } }],
    })
    return { apps: appsOf(agent) }
  }),

  forMembers('GET /api/app-requests', (call) => {
    const [issue, chat] = [call.query.get('issue_id'), call.query.get('chat_session_id')]
    const waitsOnCaller = (held: Request) =>
      held.status === 'pending' && (held.owner_id === call.userId || (isTeamRequest(held) && atLeast(call, 'admin')))
    const found = requests
      .list(call.store, { workspaceId: call.workspace.id })
      .filter((held) =>
        issue || chat
          ? (!issue || held.issue_id === issue) && (!chat || held.chat_session_id === chat)
          : waitsOnCaller(held),
      )
    return { requests: found.toReversed().map((held) => showRequest(call, held)), next_before: null }
  }),
  forMembers('POST /api/app-requests/:id/approve', (call) => {
    const input = readFields({ arguments: optional(record) }, call.body, true)
    return decide(call, {
      status: 'approved',
      ...(input['arguments'] !== undefined && { approved_arguments: input['arguments'] }),
    })
  }),
  forMembers('POST /api/app-requests/:id/reject', (call) => {
    const { reason } = readFields({ reason: optional(text(0, 2000)) }, call.body, true)
    return decide(call, { status: 'rejected', ...(reason !== undefined && { error: reason }) })
  }),
]
