/*
 * Runs a real `SearchIndexHost` with real IndexedDB stores against a fake server, and checks what
 * pages get from it. A test takes `state` and `api` from `createServer`, starts a host with
 * `startWorker` and connects clients to it with `openPage`. Requests then travel from the host to
 * a page, from there to the fake `api`, and back as messages. Tests steer the server by changing
 * `state` and read `state.calls` to see what was asked. Timers are real, so effects that take
 * several messages are awaited with `vi.waitFor`, and calls whose number depends on timing are
 * filtered or deduplicated.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '../../api/api-error.ts'
import {
  DB_PREFIX,
  deleteDatabase,
  deleteSearchIndexDatabases,
  searchIndexDatabaseName,
} from '../engine/index-databases.ts'
import { emptyIndexMeta, IdbIndexStore } from '../engine/search-index-store.ts'
import type { IndexedComment, IndexedIssue, IndexedProject } from '../engine/search-records.ts'
import type { IndexTarget, PageMessage, WorkerMessage } from './index-protocol.ts'
import { LocalSearchIndexClient } from './local-search-index-client.ts'
import { SearchIndexHost } from './search-index-host.ts'
import type { WorkspaceIndexOptions } from './workspace-index.ts'

const target: IndexTarget = { userId: 'mira', workspaceId: 'acme', workspaceSlug: 'acme' }
const time = '2026-01-01T00:00:00.000Z'
const issue = (number: number, title: string): IndexedIssue => ({
  id: `i${number}`,
  number,
  title,
  status: 'todo',
  updated_at: time,
})
const comment = (id: string, issue_id: string, content: string): IndexedComment => ({
  id,
  issue_id,
  content,
  created_at: time,
})

type IndexApi = ReturnType<ConstructorParameters<typeof LocalSearchIndexClient>[0]>

/** A fake server with three issues. A page of its snapshot contains one. */
function createServer() {
  const state = {
    issues: [issue(1, 'Sync stops'), issue(2, 'Map flickers'), issue(3, 'Photos are lost')],
    comments: [comment('c1', 'i2', 'It is the sync engine')],
    projects: [] as IndexedProject[],
    textBytes: 100,
    /** The next response for changes. Used once. */
    changes: undefined as { issues?: IndexedIssue[]; deleted?: string[] } | undefined,
    failure: undefined as Error | undefined,
    calls: [] as string[],
  }
  // The server's current cursor. It starts at the one that the manifest hands out, and goes up by
  // one each time queued changes are delivered, so a cursor of 2 in a request proves that the
  // first changes were stored.
  let position = 1
  const answer = async <Value>(call: string, value: () => Value) => {
    state.calls.push(call)
    await Promise.resolve()
    // Read after the call was recorded, so that failed attempts are counted in `calls` too.
    if (state.failure) throw state.failure
    return value()
  }
  const api = {
    getSearchIndexManifest: () => answer('manifest', () => ({ text_bytes: state.textBytes, cursor: '1' })),
    getSearchIndexSnapshot: ({ afterNumber }: { afterNumber: number }) =>
      answer(`snapshot ${afterNumber}`, () => {
        // The pages rely on issue numbers running from 1 without gaps. With three issues, the
        // requests after 0, 1 and 2 return one issue each, and the last is done because 2 + 1
        // equals the number of issues.
        const issues = state.issues.filter(({ number }) => number === afterNumber + 1)
        const comments = state.comments.filter(({ issue_id }) => issue_id === issues[0]?.id)
        const next_after_number = afterNumber + 1
        return { issues, comments, projects: [], done: next_after_number === state.issues.length, next_after_number }
      }),
    getSearchIndexChanges: ({ cursor }: { cursor: string }) =>
      answer(`changes ${cursor}`, () => {
        const { issues = [], deleted = [] } = state.changes ?? {}
        if (state.changes) position++
        state.changes = undefined
        return {
          issues,
          comments: [],
          projects: [],
          deleted: { issues: deleted, comments: [], projects: [] },
          cursor: String(position),
          has_more: false,
        }
      }),
  }
  return { state, api: api as unknown as IndexApi }
}

const hosts: SearchIndexHost[] = []
function startWorker(options: Partial<WorkspaceIndexOptions> = {}) {
  const host = new SearchIndexHost({
    createStore: ({ userId, workspaceId }) => new IdbIndexStore(searchIndexDatabaseName(userId, workspaceId)),
    deleteDatabases: deleteSearchIndexDatabases,
    indexOptions: { syncDebounceMs: 1, retryBaseMs: 5, ...options },
  })
  hosts.push(host)
  return host
}

/** A page that is connected to the worker. `posted` contains the messages that it has sent. */
function openPage(host: SearchIndexHost, api: IndexApi) {
  const posted: PageMessage[] = []
  let receive: (message: WorkerMessage) => void = () => {}
  // Delivered in a microtask, as real messages arrive later than they are sent. `receive` is
  // looked up on delivery, so the greeting that the host posts inside `connect` can still reach a
  // handler that is set right after it.
  const port = { postMessage: (message: WorkerMessage) => queueMicrotask(() => receive(message)) }
  const client = new LocalSearchIndexClient(
    () => api,
    () => {
      const handle = host.connect(port)
      return {
        post(message) {
          posted.push(message)
          queueMicrotask(() => handle(message))
        },
        onMessage(handler) {
          receive = handler
        },
        onError: () => {},
      }
    },
  )
  // Closes the page from the host's side only. The client isn't told and sends no message of its
  // own.
  return { client, posted, close: () => host.disconnect(port) }
}

/**
 * Gives undefined if the index didn't answer, so a test that expects an empty list also proves
 * that the search was served.
 */
const titlesFor = async (client: LocalSearchIndexClient, q: string) =>
  ((await client.searchIssues({ q }))?.issues as IndexedIssue[] | undefined)?.map(({ title }) => title)
const untilServed = (client: LocalSearchIndexClient) => vi.waitFor(() => expect(client.isServing()).toBe(true))
const databases = async () =>
  (await indexedDB.databases()).flatMap(({ name }) => (name?.startsWith(DB_PREFIX) ? [name] : [])).toSorted()

// IndexedDB outlives a single test, so copies left by an earlier one would otherwise be found.
beforeEach(() => deleteSearchIndexDatabases(() => true))
afterEach(async () => {
  // `splice` empties the list, so a host isn't stopped again after a later test. Tests that stop
  // their host themselves get a second `stop`, which finds no pages and no indexes.
  await Promise.all(hosts.splice(0).map((host) => host.stop()))
})

it('copies a workspace once for all pages, follows its changes, and starts from the stored copy the next time', async () => {
  const { state, api } = createServer()
  const host = startWorker()
  const [first, second] = [openPage(host, api), openPage(host, api)]
  expect(await first.client.searchIssues({ q: 'sync' })).toBeNull()
  first.client.attach(target)
  second.client.attach(target)
  await untilServed(second.client)
  // Two pages are attached, but the manifest and each snapshot page are requested once. Requests
  // for changes are left out because the number of syncs depends on timing.
  expect(state.calls.filter((call) => !call.startsWith('changes'))).toEqual([
    'manifest',
    'snapshot 0',
    'snapshot 1',
    'snapshot 2',
  ])
  // The second title doesn't contain the word. It is found through its comment `c1`.
  expect(await titlesFor(second.client, 'sync')).toEqual(['Sync stops', 'Map flickers'])

  state.changes = { issues: [issue(1, 'Ferries are late')], deleted: ['i2'] }
  first.client.poke()
  await vi.waitFor(async () => expect(await titlesFor(second.client, 'ferries')).toEqual(['Ferries are late']))
  // The comment was deleted with its issue.
  expect(await titlesFor(second.client, 'sync')).toEqual([])

  // Stopping closes the stores without deleting them, which is what the next worker depends on.
  await host.stop()
  state.calls.length = 0
  const later = openPage(startWorker(), api)
  later.client.attach(target)
  await untilServed(later.client)
  // Neither a manifest nor a snapshot is requested, and the cursor is the one stored with the
  // changes above.
  expect([...new Set(state.calls)]).toEqual(['changes 2'])
  expect(await titlesFor(later.client, 'ferries')).toEqual(['Ferries are late'])
})

it('goes on with an interrupted copy where it stopped, and asks another page when one closes', async () => {
  const { state, api } = createServer()
  const host = startWorker()
  const stuck = openPage(host, {
    ...api,
    // The second snapshot request never gets an answer from this page. It doesn't reach `api`
    // either, so it leaves no entry in `state.calls`.
    getSearchIndexSnapshot: ({ afterNumber, ...page }) =>
      afterNumber === 1 ? new Promise(() => {}) : api.getSearchIndexSnapshot({ ...page, afterNumber }),
  })
  stuck.client.attach(target)
  const asked = () => stuck.posted.filter(({ type }) => type === 'fetch-result').length
  // The two answers are the manifest and the first snapshot page. The next request is the one that
  // hangs.
  await vi.waitFor(() => expect(asked()).toBe(2))
  const other = openPage(host, api)
  other.client.attach(target)
  stuck.close()
  await untilServed(other.client)
  // `snapshot 1` can only come from the second page, and neither the manifest nor the first
  // snapshot page was asked for twice.
  expect(state.calls.slice(0, 4)).toEqual(['manifest', 'snapshot 0', 'snapshot 1', 'snapshot 2'])

  await host.stop()
  const store = new IdbIndexStore(searchIndexDatabaseName('mira', 'acme'))
  // Imitates a worker that ended after storing the pages up to issue 2. The schema version comes
  // from `emptyIndexMeta`; with another one the index would be emptied and begin with the
  // manifest.
  await store.write({ meta: { ...emptyIndexMeta, bootstrap: { cursor: '1', afterNumber: 2 } } })
  await store.close()
  state.calls.length = 0
  const later = openPage(startWorker(), api)
  later.client.attach(target)
  await untilServed(later.client)
  expect(state.calls[0]).toBe('snapshot 2')
})

it('answers for some minutes without the server, then not at all, and again once it is back', async () => {
  const { state, api } = createServer()
  // This clock decides only how old a sync or failure is. The delays of timers still pass in real
  // time.
  let now = 1000
  const { client } = openPage(startWorker({ now: () => now }), api)
  client.attach(target)
  await untilServed(client)
  state.failure = new Error('offline')
  const before = state.calls.length
  // Gives the failure a later time than the last success, 61,000 against 1,000. With equal times
  // the index would count as up to date, whatever its age.
  now += 60_000
  client.poke()
  // Once there is a second attempt, the worker has handled the failure of the first one.
  await vi.waitFor(() => expect(state.calls.length).toBeGreaterThan(before + 1))
  expect(await titlesFor(client, 'sync')).toHaveLength(2)
  // The clock is now at 661,000. Even a success at 61,000 would be exactly 600,000 old, and the
  // default limit must not be reached.
  now += 600_000
  // A sync that had begun before the failure can end after it.
  await vi.waitFor(async () => expect(await client.searchIssues({ q: 'sync' })).toBeNull())
  state.failure = undefined
  // No poke is needed, because each failed sync has scheduled its own retry.
  await untilServed(client)
})

// After 410 the index syncs again at once. After 403 it waits for an hour before it asks again, so
// no calls are expected.
it.each([
  { status: 410, outcome: 'builds the copy anew', calls: ['manifest', 'snapshot 0'], isServed: true },
  { status: 403, outcome: 'drops it', calls: [], isServed: false },
])('$outcome when the server answers $status', async ({ status, calls, isServed }) => {
  const { state, api } = createServer()
  const { client } = openPage(startWorker(), api)
  client.attach(target)
  await untilServed(client)
  state.calls.length = 0
  state.failure = new ApiError('No', status, '')
  client.poke()
  await vi.waitFor(() => expect(client.isServing()).toBe(false))
  state.failure = undefined
  if (isServed) await untilServed(client)
  // While the failure is still set, the manifest can be refused several times, so repeated calls
  // are merged before the first two are compared.
  expect([...new Set(state.calls)].filter((call) => !call.startsWith('changes')).slice(0, 2)).toEqual(calls)
  const store = new IdbIndexStore(searchIndexDatabaseName('mira', 'acme'))
  // The storage is emptied before the state changes, so a page that has stopped being served can't
  // find old records here.
  expect((await store.loadAll()).issues).toHaveLength(isServed ? 3 : 0)
  await store.close()
})

it('declines a workspace with too much text before it reads any of it', async () => {
  const { state, api } = createServer()
  // One byte more than the limit that is passed below.
  state.textBytes = 101
  const { client } = openPage(startWorker({ maxTextBytes: 100 }), api)
  client.attach(target)
  const store = new IdbIndexStore(searchIndexDatabaseName('mira', 'acme'))
  // The refusal is stored with its time, and the default wait of a day then prevents a second
  // manifest request during the test.
  await vi.waitFor(async () => expect((await store.readMeta())?.tooLargeAt).toBeGreaterThan(0))
  await store.close()
  expect([state.calls, client.isServing()]).toEqual([['manifest'], false])
})

it('never hands the worker a search that was given up while another one ran', async () => {
  const { api } = createServer()
  const { client, posted } = openPage(startWorker(), api)
  client.attach(target)
  await untilServed(client)
  const handles = ['s', 'sy', 'syn', 'sync'].map((q) => ({ q, handle: new AbortController() }))
  const searches = handles.map(({ q, handle }, index) => {
    // Each new search gives up the previous one, as happens while someone types. The first has no
    // predecessor.
    handles[index - 1]?.handle.abort()
    return client.searchIssues({ q }, handle.signal)
  })
  const results = await Promise.allSettled(searches)
  // The first search had already been posted, so it still gets its answer although its signal was
  // aborted later. The middle two were given up while they waited.
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'rejected', 'fulfilled'])
  const sent = posted.flatMap((message) => (message.type === 'search' ? [message.params.q] : []))
  expect(sent).toEqual(['s', 'sync'])
  expect(client.isServing()).toBe(true)
})

it('removes the copies of a lost workspace, of workspaces that are not listed, and all of them', async () => {
  const { api } = createServer()
  const host = startWorker()
  const { client } = openPage(host, api)
  // One that the user still lists, one of another user, and one whose name lacks the two parts.
  // Pruning keeps only the first of these.
  const others = ['mira:club', 'jonas:acme', 'odd'].map((name) => `${DB_PREFIX}:${name}`)
  const createOthers = async () => {
    for (const name of others) {
      const store = new IdbIndexStore(name)
      await store.reset(emptyIndexMeta)
      // An open connection could hold up the deletions that are tested below.
      await store.close()
    }
  }
  await createOthers()
  client.attach(target)
  await untilServed(client)
  // The host sends no reply to `prune` or `forget`, so their effect has to be polled for.
  await client.prune('mira', ['club'])
  // The current workspace is kept, even if an outdated list doesn't contain it.
  await vi.waitFor(async () => expect(await databases()).toEqual([`${DB_PREFIX}:mira:acme`, others[0]]))

  await client.forget('acme')
  await vi.waitFor(async () => expect(await databases()).toEqual([others[0]]))
  expect(await client.searchIssues({ q: 'sync' })).toBeNull()

  await createOthers()
  await client.wipe()
  // Can be checked at once, because the host replies to `wipe` only after the deletion.
  expect(await databases()).toEqual([])
})

it('deletes a database as soon as whoever has it open lets go', async () => {
  const name = searchIndexDatabaseName('mira', 'held')
  const store = new IdbIndexStore(name)
  // The issue is stored and deleted in the same write. The deletion wins, and takes the comment
  // with it.
  await store.write({ issues: [issue(1, 'One')], comments: [comment('c', 'i1', 'Gone too')], deletedIssues: ['i1'] })
  expect(await store.loadAll()).toEqual({ issues: [], comments: [], projects: [] })
  await deleteDatabase(name)
  // The store can still be used after its database was deleted, and finds it empty. After
  // `destroy` it refuses, which keeps a late read from creating the database again.
  expect(await store.readMeta()).toBeUndefined()
  await store.destroy()
  await expect(store.readMeta()).rejects.toThrow('search index store was destroyed')
})
