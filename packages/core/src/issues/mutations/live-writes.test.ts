/*
 * Opens two independent query caches as windows on a real server with a temporary database, lets
 * them change the same issues at the same moment, and checks that both end with what the server
 * holds. Each window has its own socket connection, so changes made in one can reach the other.
 * The server, API client and workspace are module variables assigned before each test, so query
 * options that read them have to be built inside the test.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { QueryObserver, type QueryClient, type QueryFunction, type QueryKey } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
// oxlint-disable-next-line house/layers -- the far end of this test, no part of core
import { startServer, type WorkspaceServer } from '../../../../../standins/workspace-server/src/server.ts'
import { ApiClient, setApiInstance } from '../../api/client.ts'
import { attaching, detaching, issueLabelWriteOptions } from '../../labels/issue-label-mutations.ts'
import { issueLabelsOptions } from '../../labels/label-queries.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { getCurrentSlug, setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { attachRealtimeSync } from '../../realtime/sync.ts'
import { WSClient } from '../../realtime/ws-client.ts'
import type { IssueTableQuery } from '../../types/issue-table.ts'
import { issueKeys } from '../keys.ts'
import { issueListOptions } from '../queries/issue-lists.ts'
import { childIssueProgressOptions, childIssuesOptions } from '../queries/sub-issues.ts'
import { issueDetailOptions } from '../refs/issue-detail.ts'
import { runMutation } from '../../cache/run-mutation.ts'
import { batchUpdateIssuesOptions } from './batch-update-issues.ts'
import { issueCreateOptions } from './create-issue.ts'
import { deleteIssueOptions } from './delete-issues.ts'
import { updateIssueOptions, type IssueUpdateInput } from './update-issue.ts'

// Vitest hoists this above the imports, so modules that create a logger while loading get the
// silent one too. The other exports stay real.
vi.mock(import('../../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

let folder: string
let server: WorkspaceServer
let api: ApiClient
let ws: string
/**
 * Cleanup steps collected by `openPage`. `splice(0)` empties the list while handing it over, so no
 * step runs again after a later test.
 */
const stops: (() => void)[] = []

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'issue-writes-'))
  // Port 0 leaves the choice of a free port to the system, so the addresses have to be read from
  // the started server.
  server = await startServer({ data: join(folder, 'data.db'), port: 0 })
  vi.stubGlobal('WebSocket', WebSocket)
  api = new ApiClient(server.url)
  api.setToken(server.token)
  setApiInstance(api)
  const [workspace] = await api.listWorkspaces()
  ws = workspace!.id
  setCurrentWorkspace(workspace!.slug, ws)
})
afterEach(async () => {
  // The windows disconnect while the server still runs, and the folder goes last because the
  // server keeps its database there.
  for (const stop of stops.splice(0)) stop()
  await server.stop()
  rmSync(folder, { recursive: true })
  vi.unstubAllGlobals()
})

const QUERY: IssueTableQuery = {
  scope: { kind: 'workspace' },
  filters: { include_sub_issues: true },
  sort: { field: 'position', direction: 'asc' },
}

/**
 * A function, since `ws` and `api` have no value until the setup has run. The key must describe
 * the same query, grouping and status as the request, because the cache finds the entry by the key
 * alone.
 */
const tablePage = (status: string) => ({
  queryKey: [...issueKeys.tableRows(ws, QUERY, { kind: 'status' }, status, false, null), 'page', null],
  queryFn: () =>
    api.listIssueTableRows({
      query: QUERY,
      group: { kind: 'status' },
      group_key: status,
      hierarchy: { enabled: false },
      parent_id: null,
      page: { limit: 50, cursor: null },
    }),
})

interface Read {
  queryKey: QueryKey
  queryFn: QueryFunction
}

/** One window of the application with its visible data. */
async function openPage(reads: readonly Read[]): Promise<QueryClient> {
  const cache = createQueryClient()
  const client = new WSClient(server.wsUrl)
  client.setAuth(server.token, getCurrentSlug())
  stops.push(
    attachRealtimeSync(client, { cache }),
    () => client.disconnect(),
    // Without `select`, because the test checks the cache entries themselves.
    ...reads.map(({ queryKey, queryFn }) => new QueryObserver(cache, { queryKey, queryFn }).subscribe(() => {})),
    () => cache.clear(),
  )
  client.connect()
  // Changes start only once the socket is connected and the first reads are complete. Otherwise a
  // window could miss an event, or an initial fetch could hide a faulty cache write.
  await vi.waitFor(() => expect(client.getStatus()).toBe('connected'))
  await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
  return cache
}

it('two windows show the same truth after many changes at once', { timeout: 60_000 }, async () => {
  const makeIssue = async (title: string) => (await api.createIssue({ title })).id
  const makeLabel = async (name: string) => (await api.createLabel({ name, color: '#112233' })).id
  const [parent, child, card, above, below, gone] = [
    await makeIssue('Parent'),
    await makeIssue('Child'),
    await makeIssue('Card'),
    await makeIssue('Above'),
    await makeIssue('Below'),
    await makeIssue('Gone'),
  ]
  const [bug, idea] = [await makeLabel('Bug'), await makeLabel('Idea')]
  // Both windows observe these queries, and the final comparison goes through the same list. A
  // query missing here would be neither kept loaded nor checked.
  const reads = [
    issueListOptions(ws),
    childIssueProgressOptions(ws),
    childIssuesOptions(ws, parent),
    ...[parent, child, card, above, below, gone].map((id) => issueDetailOptions(ws, id)),
    issueLabelsOptions(ws, parent),
    ...['todo', 'in_progress', 'done'].map(tablePage),
  ] as Read[]
  const [mine, other] = [await openPage(reads), await openPage(reads)]

  const update = (page: QueryClient, input: IssueUpdateInput) => runMutation(page, updateIssueOptions(page, ws), input)
  const label = (page: QueryClient, kind: typeof attaching, labelId: string) =>
    runMutation(
      page,
      issueLabelWriteOptions(page, ws, kind, (id: string) => ({ issueId: parent, labelId: id })),
      labelId,
    )
  const move = { status: 'in_progress', position: 3, move_intent: { before_id: above, after_id: below } }
  // No new issue has reached revision 1e9, so the server answers with a conflict. The `catch`
  // turns the rejection into a value, as `Promise.all` would otherwise reject before the other
  // writes have finished.
  const refused = update(mine, { id: above, title: 'Refused', expected_revision: 1e9 }).catch((error: unknown) => error)
  // Nothing here waits for anything else, so responses and events can arrive in varying order.
  // Whether "Bug" ends up attached is open, which is why the result is compared with the server
  // and not with a fixed list.
  await Promise.all([
    refused,
    update(mine, { id: parent, status: 'done' }),
    update(other, { id: parent, title: 'By the other window' }),
    update(other, { id: child, parent_issue_id: parent }),
    update(mine, { id: card, ...move }),
    label(mine, attaching, bug),
    label(mine, attaching, idea),
    label(other, detaching, bug),
    runMutation(mine, batchUpdateIssuesOptions(mine, ws), { ids: [child, card], updates: { priority: 'urgent' } }),
    runMutation(mine, deleteIssueOptions(mine, ws), gone),
    runMutation(other, issueCreateOptions(other, ws, makeAnother), 'Another'),
  ])

  expect(await refused).toMatchObject({ status: 409 })

  const truth = createQueryClient()
  for (const page of [mine, other])
    for (const { queryKey, queryFn } of reads)
      await vi.waitFor(
        async () => {
          // `staleTime: 0` asks the server again on each attempt. A failed read counts as
          // undefined, which equals a window that holds no data for that key, as can be the case
          // for the deleted issue.
          const fresh = await truth.fetchQuery({ queryKey, queryFn, staleTime: 0, retry: false }).catch(() => undefined)
          expect(comparable(page.getQueryData(queryKey)), JSON.stringify(queryKey)).toEqual(comparable(fresh))
        },
        { interval: 200 },
      )
  truth.clear()
  // Equality with the server would also hold if one write had overwritten the other there. This
  // checks that the title from one window and the status from the other both survived.
  expect(mine.getQueryData(issueKeys.detail(ws, parent))).toMatchObject({
    title: 'By the other window',
    status: 'done',
  })
})

/**
 * Defined below the test that uses it, which works because the test body runs after the whole
 * module has been evaluated.
 */
const makeAnother = (title: string) => api.createIssue({ title })

/**
 * Prepares cached data for comparison with a new server response. A cached list of an issue's labels also stores the
 * issue's revision, which later changes to the issue don't update, so it is left out.
 */
const comparable = (data: unknown) =>
  typeof data === 'object' && data && 'issue_revision' in data ? { ...data, issue_revision: 0 } : data
