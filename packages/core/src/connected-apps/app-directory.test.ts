import { expect, it } from 'vitest'
import type { AgentApp, AppAccount, AppCatalogEntry, AppsOverview } from '../api/endpoints/connected-apps.ts'
import type { Agent } from '../types/agent.ts'
import { accountAction, appAccountStatus, viewerTeamAsk } from './accounts.ts'
import { buildAppDirectory, POPULAR_LIMIT, type DirectoryApp } from './app-directory.ts'
import { agentAppsForViewer } from './viewer-apps.ts'

const overviewOf = (fields: Partial<AppsOverview>): AppsOverview => ({
  team: [],
  personal: [],
  agent_apps: [],
  team_requests: [],
  can_manage: false,
  catalog_mode: 'all',
  ...fields,
})
const account = (toolkit_slug: string, status = 'active'): AppAccount => ({
  id: `${toolkit_slug}-account`,
  toolkit_slug,
  status,
  actions_blocked: false,
})
const use = (toolkit_slug: string, account_scope = 'team', agent_id = 'fox'): AgentApp => ({
  agent_id,
  toolkit_slug,
  account_scope,
  level: 'write',
})
const ask = (toolkit_slug: string, requested_by = ['ann'], asked_by?: string[]) => ({
  toolkit_slug,
  agent_ids: [],
  requested_by,
  asked_by,
})
const entry = (slug: string, fields: Partial<AppCatalogEntry> = {}): AppCatalogEntry => ({
  slug,
  name: slug,
  logo: '',
  category: '',
  curated: true,
  connect_method: 'redirect',
  recommended_scope: 'team',
  ...fields,
})

it('tells the status of an account', () => {
  const overview = overviewOf({
    team: [account('mail'), account('chat', 'expired'), account('gone', 'revoked'), account('odd', 'initiated')],
    team_requests: [ask('chat'), ask('gone')],
  })
  const statuses = ['mail', 'chat', 'gone', 'odd'].map((slug) => appAccountStatus(overview, 'team', slug))
  expect(statuses).toEqual(['connected', 'needs_reconnecting', 'requested', 'not_connected'])
  expect(appAccountStatus(overview, 'personal', 'gone')).toBe('not_connected')
  expect(appAccountStatus(undefined, 'team', 'mail')).toBe('not_connected')
})

it.each([
  { scope: 'personal', status: 'needs_reconnecting', action: 'reconnect' },
  { scope: 'personal', status: 'not_connected', action: 'connect' },
  { scope: 'team', status: 'needs_reconnecting', canManage: true, action: 'reconnect' },
  { scope: 'team', status: 'requested', canManage: true, viewerAsk: 'asked', action: 'connect' },
  { scope: 'team', status: 'needs_reconnecting', action: 'ask_admin' },
  { scope: 'team', status: 'requested', viewerAsk: 'asked', action: 'withdraw' },
  { scope: 'team', status: 'requested', viewerAsk: 'waiting', action: undefined },
  { scope: 'team', status: 'connected', viewerAsk: 'asked', action: undefined },
] as const)(
  'offers $action for a $scope account that is $status (manager: $canManage, ask: $viewerAsk)',
  ({ action, ...situation }) => {
    expect(accountAction({ canManage: false, ...situation })).toBe(action)
  },
)

it('tells who asked for a team account from whose run only waits for it', () => {
  const overview = overviewOf({ team_requests: [ask('mail', ['ann', 'bob'], ['ann']), ask('chat', ['bob'])] })
  expect(viewerTeamAsk(overview, 'mail', 'ann')).toBe('asked')
  expect(viewerTeamAsk(overview, 'mail', 'bob')).toBe('waiting')
  expect(viewerTeamAsk(overview, 'mail', 'cid')).toBeUndefined()
  expect(viewerTeamAsk(overview, 'chat', 'bob')).toBe('asked')
})

it('lists the agent apps that can act through an account of the viewer', () => {
  const agents = [
    { id: 'fox', owner_id: 'ann', permission_mode: 'private' },
    { id: 'owl', owner_id: 'bob', permission_mode: 'private' },
    { id: 'old', owner_id: 'ann', archived_at: '2026-01-01' },
  ] as Agent[]
  const apps = ['fox', 'owl', 'old', 'unknown'].flatMap((id) => [use('mail', 'team', id), use('mail', 'personal', id)])
  const shown = agentAppsForViewer(apps, agents, { userId: 'ann', role: 'member' })
  expect(shown.map(({ agent_id, account_scope }) => `${agent_id} ${account_scope}`)).toEqual([
    'fox team',
    'fox personal',
    'owl team',
  ])
})

const found = (overview: AppsOverview, catalog: AppCatalogEntry[] = [], slug = 'mail') =>
  buildAppDirectory({ overview, catalog, viewerId: 'ann' }).all.find((app) => app.slug === slug)

it.each<{ when: string; overview: Partial<AppsOverview>; expected: Partial<DirectoryApp> }>([
  {
    when: 'only agents use it',
    overview: { agent_apps: [use('mail', 'personal'), use('mail', 'personal', 'owl'), use('mail', 'personal')] },
    expected: {
      scopes: ['personal'],
      agentIds: ['fox', 'owl'],
      inUse: true,
      needsAttention: true,
      action: { kind: 'connect', scope: 'personal', reconnect: false },
    },
  },
  {
    when: 'a member asked for the team account',
    overview: { team_requests: [ask('mail')] },
    expected: {
      scopes: ['team'],
      status: 'requested',
      inUse: false,
      needsAttention: false,
      action: { kind: 'withdraw' },
    },
  },
  {
    when: 'a manager sees that request',
    overview: { team_requests: [ask('mail')], can_manage: true },
    expected: { needsAttention: true, action: { kind: 'connect', scope: 'team', reconnect: false } },
  },
  {
    when: 'the team account exists and a request is still listed',
    overview: { team: [account('mail')], team_requests: [ask('mail')], can_manage: true },
    expected: { status: 'connected', request: undefined, needsAttention: false, action: undefined },
  },
  {
    when: "the viewer's account expired and the team's is fine",
    overview: { team: [account('mail')], personal: [account('mail', 'expired')] },
    expected: {
      scopes: ['team', 'personal'],
      statusScope: 'personal',
      needsAttention: true,
      action: { kind: 'connect', scope: 'personal', reconnect: true },
    },
  },
  {
    when: 'both accounts expired',
    overview: { team: [account('mail', 'expired')], personal: [account('mail', 'expired')] },
    expected: { statusScope: 'team', action: { kind: 'ask_admin' } },
  },
  {
    when: 'its only account was revoked',
    overview: { personal: [account('mail', 'revoked')] },
    expected: { scopes: [], status: undefined, inUse: false, action: { kind: 'set_up' } },
  },
])('describes an app when $when', ({ overview, expected }) => {
  expect(found(overviewOf(overview), [entry('mail')])).toMatchObject(expected)
})

it('sorts apps into its lists', () => {
  const catalog = [
    ...['zebra', 'mail', 'asked'].map((slug) => entry(slug)),
    entry('plain', { curated: false }),
    ...Array.from({ length: 20 }, (_, index) => entry(`app-${index}`)),
  ]
  const overview = overviewOf({
    team: [account('zebra'), account('mail', 'expired')],
    agent_apps: [use('retired'), use('ancient', 'personal')],
    team_requests: [ask('asked')],
  })
  const { inUse, attention, all, popular } = buildAppDirectory({ overview, catalog, viewerId: 'ann' })
  const slugs = (apps: DirectoryApp[]) => apps.map(({ slug }) => slug)
  expect(slugs(inUse)).toEqual(['ancient', 'mail', 'retired', 'zebra'])
  expect(slugs(attention)).toEqual(['ancient', 'mail', 'retired'])
  expect(slugs(all)).toEqual([...catalog.map(({ slug }) => slug), 'ancient', 'retired'])
  expect(slugs(popular)).toEqual(Array.from({ length: POPULAR_LIMIT }, (_, index) => `app-${index}`))
})
