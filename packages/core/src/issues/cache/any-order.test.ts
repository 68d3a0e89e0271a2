import { QueryObserver, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '../../api/api-error.ts'
import type { AuthStore } from '../../auth/auth-store.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { attachRealtimeSync } from '../../realtime/sync.ts'
import { WSClient } from '../../realtime/ws-client.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { ModelServer } from '../testing/model-server.ts'
import { flattenIssueBuckets, type BucketedIssueList } from './buckets.ts'
import { beginIssueWrite } from './issue-write.ts'

const WS = 'w1'
const CHANGES = 500

/** The same numbers for the same seed. */
function randomFrom(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
  const upTo = (end: number) => Math.floor(next() * end)
  return { next, upTo, oneOf: <T>(values: readonly T[]): T => values[upTo(values.length)]! }
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

let cache: QueryClient
let stops: (() => void)[]
beforeEach(() => {
  vi.useFakeTimers()
  setCurrentWorkspace('acme', WS)
  cache = createQueryClient()
  stops = []
})
afterEach(() => {
  for (const stop of stops) stop()
  cache.clear()
  vi.useRealTimers()
})

const table = { scope: { kind: 'workspace' }, filters: {}, sort: { field: 'position' } }
const people = ['ann', 'bob']
const projects = ['p1', 'p2', null]
const statuses = ['todo', 'backlog', 'in_progress', 'done', 'cancelled', 'ours']

const keys: QueryKey[] = [
  issueKeys.list(WS),
  issueKeys.myListSorted(WS, 'assigned', { assignee_id: 'ann' }),
  issueKeys.myListSorted(WS, 'project', { project_id: 'p1' }),
  issueKeys.flat(WS, 'workspace', {}),
  issueKeys.flat(WS, 'workspace', { project_id: 'p2' }, { sort_by: 'title' }),
  ...statuses.map((status) => [
    ...issueKeys.tableRows(WS, table, { kind: 'status' }, status, false, null),
    'page',
    null,
  ]),
  issueKeys.sidebar(WS, 'project:p1', {}, 50),
  issueKeys.projectGantt(WS, 'p1'),
  issueKeys.childProgress(WS),
]

/** An entry that is only read by issue id has no order of its own. */
const comparable = (data: unknown) => {
  const list = data as BucketedIssueList | undefined
  if (!list?.byStatus) return data
  return flattenIssueBuckets(list)
    .map((issue): [string, Issue] => [issue.id, issue])
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
}

const SEEDS = Number(process.env['SEEDS'] ?? 8)
it.each(Array.from({ length: SEEDS }, (_, n) => n + 1))(
  'whatever the order of answers, events, reads and failures, the cache ends with the truth (%i)',
  async (seed) => {
    const random = randomFrom(seed)
    const client = new WSClient('ws://localhost/ws')
    client.setAuth(null, 'acme')
    stops.push(
      attachRealtimeSync(client, { cache, authStore: { getState: () => ({ user: null }) } as unknown as AuthStore }),
    )

    // Frames leave in the order of the changes; everything else takes its own time.
    let lastFrameAt = 0
    const server = new ModelServer((frame) => {
      lastFrameAt = Math.max(lastFrameAt, Date.now() + random.upTo(300))
      setTimeout(() => client.dispatch(structuredClone(frame)), lastFrameAt - Date.now())
    })
    const change = (): Partial<Issue> =>
      random.oneOf<() => Partial<Issue>>([
        () => ({ title: `Title ${random.upTo(1000)}` }),
        () => ({ status: random.oneOf(statuses) }),
        () => ({ status: random.oneOf(statuses), position: random.upTo(100) }),
        () => ({ assignee_type: 'member', assignee_id: random.oneOf(people) }),
        () => ({ project_id: random.oneOf(projects) }),
        () => ({ due_date: random.oneOf(['2026-02-03', null]) }),
        () => ({ parent_issue_id: random.oneOf([...server.ids().slice(0, 3), null]) }),
        () => ({ priority: random.oneOf(['high', 'low', 'none']) }),
      ])()
    for (let n = 0; n < 15; n++) server.create({ id: `${seed}-${n}`, ...change() })

    const read = async (key: QueryKey) => {
      await wait(random.upTo(100))
      const answer = server.read(key)
      await wait(random.upTo(100))
      if (answer === undefined) throw new ApiError('Not found', 404, 'Not Found')
      return answer
    }
    const show = (queryKey: QueryKey) => {
      const stop = new QueryObserver(cache, { queryKey, queryFn: () => read(queryKey), retry: false }).subscribe(
        () => {},
      )
      stops.push(stop)
      return stop
    }
    keys.forEach(show)
    for (const id of server.ids().slice(0, 3)) show(issueKeys.children(WS, id))

    const write = async (id: string) => {
      const patch = change()
      const running = beginIssueWrite(cache, WS, [id], patch)
      const fate = random.next()
      await wait(random.upTo(200))
      // A request can fail before the server has done anything, or on the way back.
      const saved = fate < 0.2 ? undefined : server.update(id, patch)
      await wait(random.upTo(200))
      if (saved && fate > 0.3) running.succeed([saved])
      else running.fail()
      running.settle()
    }

    const writes = new Set<Promise<void>>()
    /** Waits until nothing is on its way, and holds every entry against a fresh read. */
    const expectTruth = async () => {
      await vi.advanceTimersByTimeAsync(8000)
      await Promise.all(writes)
      writes.clear()
      for (const query of cache.getQueryCache().findAll({ queryKey: issueKeys.all(WS) })) {
        const { queryKey, state } = query
        // An entry that nobody looks at may wait for its next reader, if it knows that it has to be read.
        if (state.isInvalidated && !query.isActive()) continue
        expect(comparable(state.data), JSON.stringify(queryKey)).toEqual(comparable(server.read(queryKey)))
      }
    }

    await expectTruth()
    for (let n = 0; n < CHANGES; n++) {
      const id = random.oneOf(server.ids())
      const act = random.oneOf<() => unknown>([
        () => server.update(id, change()),
        () => server.update(id, change()),
        () => writes.add(write(id)),
        () => writes.add(write(id)),
        () => server.setLabels(id, [{ id: `l${random.upTo(5)}`, name: 'Label', color: '#112233' }]),
        () => server.setProperties(id, { size: random.upTo(5) }),
        () => server.comment(id),
        () => random.next() < 0.2 && server.create({ id: `${seed}-new-${n}`, ...change() }),
        () => random.next() < 0.1 && server.ids().length > 8 && server.delete(server.ids().at(-1)!),
        () => show(issueKeys.detail(WS, id)),
        () => random.next() < 0.5 && stops.length > 30 && stops.pop()!(),
      ])
      act()
      // Mostly a rush, in which one refresh covers up what another has missed. So there is a rest now and then.
      if (random.next() < 0.2) await expectTruth()
      else await vi.advanceTimersByTimeAsync(random.upTo(60))
    }
    await expectTruth()
  },
)
