import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { QueryClient, QueryObserver, type QueryKey } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { agentTaskSnapshotKeys } from '../agents/keys.ts'
import { squadMemberStatusKeys } from '../agents/squad-member-status.ts'
import { ApiError } from '../api/api-error.ts'
import { noteWithoutAnswer } from '../api/wordless-failure.ts'
import { connectedAppsKeys } from '../connected-apps/keys.ts'
import { docKeys } from '../docs/doc-data.ts'
import { holdLiveDoc } from '../docs/live-docs.ts'
import { createI18n } from '../i18n/create-i18n.ts'
import { issueKeys } from '../issues/keys.ts'
import { labelKeys } from '../labels/keys.ts'
import type { Lookup } from '../lib/use-t.ts'
import { loadTexts } from '../locales/load-texts.ts'
import { defaultStorage } from '../platform/storage.ts'
import { getCurrentWsId, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { pluginKeys } from '../plugins/plugin-keys.ts'
import { pluginLaunchesKey } from '../plugins/plugin-queries.ts'
import { quickActionKeys } from '../quick-actions/keys.ts'
import { githubKeys } from '../source-control/issue-pull-requests.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { markWorkspaceDeletePending, unmarkWorkspaceDeletePending } from '../workspace/workspace-loss.ts'
import { invalidateWorkspaceScopedQueries } from './missed-events.ts'
import { replayFrame } from './observer.ts'
import { attachRealtimeSync } from './sync.ts'
import { WSClient } from './ws-client.ts'

vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

let cache: QueryClient
let client: WSClient
let detach: () => void
const notices = vi.fn<(text: string, about?: string) => void>()
const t = createI18n('en', await loadTexts('en')).getFixedT(null, 'layout') as unknown as Lookup

/** Mounts a query, and returns how often it has been refetched. */
function show(queryKey: QueryKey, data: unknown = {}) {
  const read = vi.fn<() => Promise<unknown>>(async () => data)
  cache.setQueryData(queryKey, data)
  const stop = new QueryObserver(cache, { queryKey, queryFn: read, staleTime: Infinity }).subscribe(() => {})
  stops.push(stop)
  return read
}
let stops: (() => void)[]
const send = (type: string, payload: object = {}, actor_id?: string) => client.dispatch({ type, payload, actor_id })
const isStale = (key: QueryKey) => cache.getQueryState(key)?.isInvalidated

function attach() {
  client = new WSClient('ws://localhost/ws')
  client.setAuth('token', 'acme')
  detach = attachRealtimeSync(client, {
    cache,
    userId: () => 'ann',
    notify: (notice, ...about) => notices(notice(t), ...about),
  })
}

beforeEach(() => {
  vi.useFakeTimers()
  notices.mockClear()
  stops = []
  cache = new QueryClient()
  setCurrentWorkspace('acme', 'w1')
  attach()
})
afterEach(() => {
  detach()
  for (const stop of stops) stop()
  cache.clear()
  vi.useRealTimers()
})

describe('a burst of events', () => {
  it('refreshes each family once, after its last event', async () => {
    const labels = show(labelKeys.list('w1'))
    const issues = show(issueKeys.list('w1'))
    for (let i = 0; i < 20; i++) send(i % 2 ? 'label:updated' : 'issue:updated', { issue: { id: `${i}` } })
    await vi.advanceTimersByTimeAsync(99)
    expect(labels).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect([labels.mock.calls.length, issues.mock.calls.length]).toEqual([1, 1])
  })

  it.each([
    { type: 'issue:created', payload: { issue: { id: '1' } } },
    { type: 'issue:deleted', payload: { issue_id: '1' } },
    { type: 'issue_labels:changed', payload: { issue_id: '1', issue_revision: 2, labels: [] } },
  ])('counts again how often labels are used after $type', async ({ type, payload }) => {
    const labels = show(labelKeys.list('w1'))
    send(type, payload)
    await vi.advanceTimersByTimeAsync(100)
    expect(labels).toHaveBeenCalledOnce()
  })

  it('refetches the recent issues of squads after an issue was assigned', async () => {
    const recentWork = show(squadMemberStatusKeys.recentWork('w1', 'squad'))
    send('issue:updated', { issue: { id: '1', assignee_type: 'squad', assignee_id: 'squad' } })
    await vi.advanceTimersByTimeAsync(100)
    expect(recentWork).toHaveBeenCalledOnce()
  })

  it.each(['agent:updated', 'squad:updated'])(
    'refetches quick actions, which name their agent or squad, after %s',
    async (type) => {
      const quickActions = show(quickActionKeys.list('w1'))
      send(type)
      await vi.advanceTimersByTimeAsync(100)
      expect(quickActions).toHaveBeenCalledOnce()
    },
  )

  it('refetches open issues after a change of a project, which may have become private', async () => {
    const issue = show(issueKeys.detail('w1', '1'))
    send('project:updated', { project_id: 'secret' })
    await vi.advanceTimersByTimeAsync(100)
    expect(issue).toHaveBeenCalledOnce()
  })

  it('that never ends is still applied every second', async () => {
    const issues = show(issueKeys.tableAll('w1'))
    for (let ms = 0; ms < 3000; ms += 60) {
      send('issue:updated', { issue: { id: '1' } })
      await vi.advanceTimersByTimeAsync(60)
    }
    expect(issues.mock.calls.length).toBeGreaterThanOrEqual(2)
    expect(issues.mock.calls.length).toBeLessThanOrEqual(3)
  })

  it('is applied in order, also after an event that can not be applied', async () => {
    cache.setQueryData(issueKeys.subtreeTasks('1'), [{ id: 't', issue_id: '1', issue_title: 'Old' }])
    const tasks = () => cache.getQueryData(issueKeys.subtreeTasks('1'))
    send('issue:updated', { issue: { id: '1', title: 'First' }, title_changed: true })
    send('issue:updated', { issue: null })
    send('issue:updated', { issue: { id: '1', title: 'Second' }, title_changed: true })
    await vi.advanceTimersByTimeAsync(100)
    expect(tasks()).toEqual([{ id: 't', issue_id: '1', issue_title: 'Second' }])
  })

  it('stays in the workspace that it came for', async () => {
    cache.setQueryData(issueKeys.list('w1'), {})
    cache.setQueryData(issueKeys.list('w2'), {})
    send('issue:created', { issue: { id: '1' } })
    setCurrentWorkspace('other', 'w2')
    send('issue:created', { issue: { id: '2' } })
    await vi.advanceTimersByTimeAsync(100)
    expect([isStale(issueKeys.list('w1')), isStale(issueKeys.list('w2'))]).toEqual([true, false])
  })

  it('is dropped with its connection', async () => {
    const read = [show(issueKeys.list('w1')), show(['working-agents', 'w1']), show(['chat', 'w1', 'pending-tasks'])]
    send('task:running', { issue_id: '1', chat_session_id: 's', task_id: 't' })
    send('issue:updated', { issue: { id: '1' } })
    detach()
    await vi.advanceTimersByTimeAsync(10_000)
    for (const reads of read) expect(reads).not.toHaveBeenCalled()
  })
})

it.each([
  { type: 'task:completed', issueTasks: 1, workingAgents: 1, activity: 1 },
  { type: 'task:progress', issueTasks: 0, workingAgents: 0, activity: 1 },
  { type: 'task:message', issueTasks: 0, workingAgents: 0, activity: 0 },
  { type: 'agent:updated', issueTasks: 0, workingAgents: 1, activity: 0 },
])('refreshes what $type changes', async ({ type, ...expected }) => {
  const issueTasks = show(issueKeys.tasks('1'))
  const workingAgents = show(issueKeys.tableFacets('w1', { facets: [{ kind: 'working_agents' }] }))
  const otherFacets = show(issueKeys.tableFacets('w1', { facets: [{ kind: 'label' }] }))
  const activity = show(['agent-activity', 'w1', '30d'])
  for (let i = 0; i < 5; i++) send(type, { issue_id: '1' })
  await vi.advanceTimersByTimeAsync(2000)
  const counted = { issueTasks, workingAgents, activity }
  expect(Object.fromEntries(Object.entries(counted).map(([name, { mock }]) => [name, mock.calls.length]))).toEqual(
    expected,
  )
  expect(otherFacets).not.toHaveBeenCalled()
})

it.each([
  { type: 'app_request:changed', payload: { issue_id: '1' }, read: ['requests', 'overview'] },
  { type: 'agent:updated', payload: { agent_id: 'a' }, read: ['overview', 'agentApps'] },
  { type: 'pull_request:changed', payload: { issue_id: '1' }, read: ['pullRequests', 'summaries'] },
  { type: 'pull_request:changed', payload: { issue_id: '2' }, read: ['summaries'] },
  { type: 'issue:updated', payload: { issue: { id: '1' }, status_changed: true }, read: ['pullRequests'] },
  { type: 'issue:updated', payload: { issue: { id: '1' } }, read: [] },
  { type: 'workspace:updated', payload: {}, read: ['pullRequests'] },
  { type: 'plugin:changed', payload: {}, read: ['plugins'] },
])('reads $read again after $type of $payload', async ({ type, payload, read }) => {
  const shown = {
    requests: show(connectedAppsKeys.chatRequests('w1', 's')),
    overview: show(connectedAppsKeys.overview('w1')),
    agentApps: show(connectedAppsKeys.agentApps('w1', 'a')),
    catalog: show(connectedAppsKeys.catalog('w1')),
    pullRequests: show(githubKeys.pullRequests('1')),
    summaries: show(githubKeys.summaries('w1')),
    plugins: show(pluginKeys.installed('w1')),
    launch: show([...pluginLaunchesKey('w1'), 'p']),
  }
  send(type, payload)
  await vi.advanceTimersByTimeAsync(100)
  const called = Object.entries(shown).filter(([, { mock }]) => mock.calls.length > 0)
  expect(called.map(([name]) => name)).toEqual(read)
})

it('shows a run that begins before anything is read again', () => {
  const tasks = ['a', 'b'].map((id) => ({ id, status: 'queued' }))
  const key = agentTaskSnapshotKeys.list('w1')
  const read = show(key, tasks)
  send('task:running', { task_id: 'b' })
  send('task:running', { task_id: 'unknown' })
  expect(cache.getQueryData(key)).toEqual([tasks[0], { id: 'b', status: 'running' }])
  expect(read).not.toHaveBeenCalled()
})

describe('after a gap', () => {
  it('every cached record of the workspace is read again', async () => {
    const core = join(import.meta.dirname, '..')
    const files = readdirSync(core, { recursive: true, encoding: 'utf8' }).filter((file) =>
      /(^|[/-])keys\.ts$/.test(file),
    )
    expect(files.length).toBeGreaterThan(10)
    const cached: string[] = []
    for (const file of files) {
      const module = (await import(join(core, file))) as Record<string, unknown>
      for (const [name, keys] of Object.entries(module)) {
        if (typeof keys !== 'object' || !keys) continue
        for (const [kind, make] of Object.entries(keys as Record<string, (ws: string, id: string) => QueryKey>)) {
          cache.setQueryData(make('w1', 'x'), {})
          cached.push(`${name}.${kind} ${JSON.stringify(make('w1', 'x'))}`)
        }
      }
    }
    invalidateWorkspaceScopedQueries(cache)
    const left = cached.filter((line) => !isStale(JSON.parse(line.slice(line.indexOf(' ') + 1)) as QueryKey))
    // Queries that need no refetch: they are fetched for each use, only changed by their owner, or start a program on a
    // runtime.
    const mayStay =
      /^(notificationPreferenceKeys|issueKeys\.\w*(Preview|PreviewAll)|chatKeys\.quickActions|runtimeModelsKeys|runtimeLocalSkillsKeys)/
    expect(left.filter((line) => !mayStay.test(line))).toEqual([])
  })

  it('loads what could not be loaded without the server, such as an open file', async () => {
    const failure = new TypeError('Failed to fetch')
    noteWithoutAnswer(failure)
    const refusal = new ApiError('Too large', 413, '')
    const read = (name: string, error: Error) => {
      const queryFn = vi.fn(async () => name).mockRejectedValueOnce(error)
      stops.push(new QueryObserver(cache, { queryKey: [name], queryFn, retry: false }).subscribe(() => {}))
    }
    read('unreachable', failure)
    read('refused', refusal)
    await vi.advanceTimersByTimeAsync(0)
    invalidateWorkspaceScopedQueries(cache)
    await vi.advanceTimersByTimeAsync(0)
    expect([cache.getQueryData(['unreachable']), cache.getQueryData(['refused'])]).toEqual(['unreachable', undefined])
  })

  it('reads everything again for another connection, which has missed events', () => {
    detach()
    cache.setQueryData(issueKeys.list('w1'), {})
    attach()
    expect(isStale(issueKeys.list('w1'))).toBe(true)
  })
})

describe('workspaces', () => {
  const acme = { id: 'w1', slug: 'acme', name: 'Acme', issue_prefix: 'AC', pinned_at: 'yesterday' }
  const beta = { id: 'w2', slug: 'beta', name: 'Beta', issue_prefix: 'BE' }
  const list = () => cache.getQueryData<{ id: string }[]>(workspaceKeys.list())
  beforeEach(() => {
    cache.setQueryData(workspaceKeys.list(), [acme, beta])
    for (const { id } of [acme, beta]) cache.setQueryData(issueKeys.list(id), {})
  })

  it.each([
    { change: { name: 'New' }, issuesStale: false },
    { change: { issue_prefix: 'NEW' }, issuesStale: true },
  ])('take over $change and keep the own pin', ({ change, issuesStale }) => {
    send('workspace:updated', { workspace: { ...acme, pinned_at: null, ...change } })
    expect(list()).toEqual([{ ...acme, ...change }, beta])
    expect([isStale(issueKeys.list('w1')), isStale(workspaceKeys.list())]).toEqual([issuesStale, false])
  })

  const [deleted, removed] = ['This workspace was deleted', 'You were removed from this workspace']
  it.each([
    { type: 'workspace:deleted', payload: { workspace_id: 'w2' }, told: [], left: ['w1'] },
    { type: 'workspace:deleted', payload: { workspace_id: 'w1' }, told: [[deleted, 'Acme']], left: ['w2'] },
    { type: 'member:removed', payload: { user_id: 'bob', workspace_id: 'w1' }, told: [], left: ['w1', 'w2'] },
    { type: 'member:removed', payload: { user_id: 'ann', workspace_id: 'w2' }, told: [], left: ['w1'] },
    { type: 'member:removed', payload: { user_id: 'ann' }, told: [[removed, 'Acme']], left: ['w2'] },
    { type: 'member:removed', payload: { user_id: 'ann' }, by: 'ann', told: [], left: ['w2'] },
    {
      type: 'member:added',
      payload: { member: { user_id: 'ann' } },
      told: [['You joined a workspace']],
      left: ['w1', 'w2'],
    },
  ])('tell the person what $type with $payload means to them', ({ type, payload, by, told, left }) => {
    vi.spyOn(defaultStorage, 'keys').mockReturnValue(['quorvel_drafts:acme', 'quorvel_drafts:beta'])
    const removeItem = vi.spyOn(defaultStorage, 'removeItem')
    onTestFinished(() => void vi.restoreAllMocks())
    send(type, payload, by)
    const lost = [acme, beta].filter(({ id }) => !left.includes(id))
    expect(removeItem.mock.calls).toEqual(lost.map(({ slug }) => [`quorvel_drafts:${slug}`]))
    expect(notices.mock.calls).toEqual(told)
    expect(list()?.map(({ id }) => id)).toEqual(left)
    expect(getCurrentWsId()).toBe(left.includes('w1') ? 'w1' : null)
  })

  it('are left to the deletion that this page runs itself', () => {
    markWorkspaceDeletePending('w1')
    send('workspace:deleted', { workspace_id: 'w1' })
    unmarkWorkspaceDeletePending('w1')
    expect(notices).not.toHaveBeenCalled()
  })
})

it.each([
  { when: 'the same revision', revision: 2, live: false, title: 'New', stale: false },
  { when: 'a newer one', revision: 3, live: false, title: 'Old', stale: true },
  { when: 'a newer one of a document in a live session', revision: 3, live: true, title: 'New', stale: true },
  { when: 'an older one', revision: 1, live: false, title: 'Old', stale: false },
])('lays $when over a cached document', async ({ revision, live, title, stale }) => {
  const read = show(docKeys.detail('w1', 'd'), { id: 'd', revision: 2, title: 'Old', content: 'text' })
  const letGo = live ? holdLiveDoc('d') : () => {}
  send('doc:updated', { doc: { id: 'd', title: 'New', revision } })
  vi.advanceTimersByTime(100)
  expect(cache.getQueryData(docKeys.detail('w1', 'd'))).toMatchObject({ title, content: 'text' })
  expect(isStale(docKeys.detail('w1', 'd'))).toBe(stale)
  expect(read).toHaveBeenCalledTimes(stale && !live ? 1 : 0)
  letGo()
})

it('replays an event through the synchronisation alone', async () => {
  const onScreen = vi.fn<() => void>()
  client.on('label:updated', onScreen)
  const labels = show(labelKeys.list('w1'))
  replayFrame({ type: 'label:updated' })
  await vi.advanceTimersByTimeAsync(100)
  expect(labels).toHaveBeenCalledTimes(1)
  expect(onScreen).not.toHaveBeenCalled()
})
