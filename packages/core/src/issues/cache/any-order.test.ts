/*
 * Runs long random sequences of local mutations, server-side changes, reads and failures, and
 * checks that the query cache ends up equal to a model server. The model server holds the truth:
 * its frames reach the cache through the realtime sync, and the fake API passes requests on to it
 * after random delays. Fake timers drive these delays, and each run draws its choices from a
 * seeded generator, so a failing seed can be tried again. From time to time the test lets
 * everything settle and compares the cached entries with what the server would answer now.
 */
import { QueryObserver, type MutationOptions, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '../../api/api-error.ts'
import { attaching, detaching, issueLabelWriteOptions } from '../../labels/issue-label-mutations.ts'
import { labelKeys } from '../../labels/keys.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { attachRealtimeSync } from '../../realtime/sync.ts'
import { WSClient } from '../../realtime/ws-client.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { batchUpdateIssuesOptions } from '../mutations/batch-update-issues.ts'
import { issueCreateOptions } from '../mutations/create-issue.ts'
import { batchDeleteIssuesOptions, deleteIssueOptions } from '../mutations/delete-issues.ts'
import { updateIssueOptions, type IssueUpdateInput } from '../mutations/update-issue.ts'
import { useFakeApi } from '../testing/fake-api.ts'
import { ModelServer } from '../testing/model-server.ts'
import { runMutation } from '../../cache/run-mutation.ts'
import { flattenIssueBuckets, type BucketedIssueList } from './buckets.ts'

const WS = 'w1'
const CHANGES = 500

/** A seeded random generator. */
function randomFrom(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    // `>>> 0` makes the 32-bit result unsigned, so the quotient is at least 0 and below 1.
    // `upTo(5)` therefore gives 0 to 4, and never 5.
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
  const upTo = (end: number) => Math.floor(next() * end)
  // The list must not be empty: the index would be 0, and the `!` would hide an undefined result.
  return { next, upTo, oneOf: <T>(values: readonly T[]): T => values[upTo(values.length)]! }
}

type Fields = Omit<Partial<Issue>, 'id' | 'blocked_by' | 'revision'>
type Neighbours = NonNullable<IssueUpdateInput['move_intent']>

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

let cache: QueryClient
let stops: (() => void)[]
beforeEach(() => {
  // Comes before the cache and the client are created, so that the timers they start are fake ones
  // too.
  vi.useFakeTimers()
  setCurrentWorkspace('acme', WS)
  cache = createQueryClient()
  stops = []
})
afterEach(() => {
  // Observers and the realtime sync stop before the cache is cleared, so that nothing still
  // watches the entries as they go.
  for (const stop of stops) stop()
  cache.clear()
  vi.useRealTimers()
})

const table = { scope: { kind: 'workspace' }, filters: {}, sort: { field: 'position' } }
const people = ['ann', 'bob']
const projects = ['p1', 'p2', null]
/**
 * A patch with nothing but the status `ours` has no known category. The bucket functions then
 * leave the list unchanged, and only a refetch can correct it.
 */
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
  labelKeys.list(WS),
]

/**
 * The part of an entry that must equal a new response. Lists in buckets are only read by issue id, so their order
 * doesn't matter. Entries of labels may have an older revision of the issue.
 */
const comparable = (data: unknown) => {
  if (typeof data === 'object' && data && 'issue_revision' in data) return { ...data, issue_revision: undefined }
  const list = data as BucketedIssueList | undefined
  // Entries of other shapes are compared whole, including their order. For buckets only the loaded
  // issues count, and the totals are left out.
  if (!list?.byStatus) return data
  return flattenIssueBuckets(list)
    .map((issue): [string, Issue] => [issue.id, issue])
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
}

/**
 * The environment variable sets the number of runs: with SEEDS=3 the seeds are 1, 2 and 3.
 */
const SEEDS = Number(process.env['SEEDS'] ?? 8)
it.each(Array.from({ length: SEEDS }, (_, n) => n + 1))(
  'whatever the order of answers, events, reads and failures, the cache ends with the truth (%i)',
  async (seed) => {
    const random = randomFrom(seed)
    const client = new WSClient('ws://localhost/ws')
    client.setAuth(null, 'acme')
    stops.push(attachRealtimeSync(client, { cache }))

    // Events are delivered in the order of the changes. Responses have random delays, so events can overtake them or
    // arrive long after them.
    const slowestFrame = random.oneOf([20, 300])
    let lastFrameAt = 0
    const server = new ModelServer((frame) => {
      // A frame is never due before the previous one. If one is due at 250 ms and the next, sent
      // at 10 ms, draws a delay of 40, the second is raised from 50 to 250 and still arrives after
      // the first.
      lastFrameAt = Math.max(lastFrameAt, Date.now() + random.upTo(slowestFrame))
      // The client gets its own copy, so the cache can't share objects with the frame that the
      // server made.
      setTimeout(() => client.dispatch(structuredClone(frame)), lastFrameAt - Date.now())
    })
    // The list holds functions, and only the chosen one is called, so the ids for a parent are
    // read from the server at that moment.
    const change = (): Fields =>
      random.oneOf<() => Fields>([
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
      // The answer is taken between two waits. By the time it arrives, the server may have moved
      // on and a newer event may already be in the cache, which the older answer must not undo for
      // good.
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
    // With the realtime sync, these 15 entries and the three lists of sub-issues are the first 19
    // in `stops`. The random step below only pops the last one while there are more than 30, so
    // these stay observed for the whole run.
    keys.forEach(show)
    for (const id of server.ids().slice(0, 3)) show(issueKeys.children(WS, id))

    // Remembers the errors that the fake API throws on purpose, so that `write` can tell them from
    // real ones.
    const failures = new Set<unknown>()
    const failed = (error: Error) => {
      failures.add(error)
      return error
    }
    /** A request can fail before the server has processed it, or afterwards. */
    const answer = async <T>(act: () => T): Promise<T> => {
      // One draw decides the whole request. Below 0.2 it is refused and the server stays
      // unchanged; from 0.2 to 0.3 the change is made but the answer is lost; otherwise it
      // succeeds. With 0.25, for example, the cache sees a failure although the server has the new
      // value.
      const fate = random.next()
      await wait(random.upTo(200))
      if (fate < 0.2) throw failed(new ApiError('Refused', 503, 'Service Unavailable'))
      const done = act()
      await wait(random.upTo(200))
      if (fate < 0.3) throw failed(new TypeError('Failed to fetch'))
      return done
    }
    const found = <T>(record: T | undefined): T => {
      if (record === undefined) throw failed(new ApiError('Not found', 404, 'Not Found'))
      return record
    }
    useFakeApi({
      updateIssue: (id: string, fields: Fields) => answer(() => found(server.update(id, fields))),
      // `after_id` is taken out so that it doesn't reach the model server as a field of the issue;
      // the place is given by `before_id` alone.
      moveIssue: (id: string, { before_id, after_id: _, ...fields }: Fields & Neighbours) =>
        answer(() => found(server.move(id, fields, before_id))),
      batchUpdateIssues: (ids: string[], fields: Fields) =>
        answer(() => ({ updated: ids.filter((id) => server.update(id, fields)).length })),
      // A false result becomes undefined, so that `found` answers 404 for an issue that is already
      // gone. The batch requests don't fail then; they just leave the issue out of their count.
      deleteIssue: (id: string) => answer(() => found(server.delete(id) || undefined)),
      batchDeleteIssues: (ids: string[]) => answer(() => ({ deleted: ids.filter((id) => server.delete(id)).length })),
      attachLabel: (id: string, labelId: string) => answer(() => found(server.attachLabel(id, labelId))),
      detachLabel: (id: string, labelId: string) => answer(() => found(server.detachLabel(id, labelId))),
    })

    const writes = new Set<Promise<unknown>>()
    const write = <Answer, Input, Context>(options: MutationOptions<Answer, Error, Input, Context>, input: Input) =>
      writes.add(
        runMutation(cache, options, input).catch((error: unknown) => {
          // An unexpected error is thrown again, so the stored promise rejects and `Promise.all`
          // in `expectTruth` fails the test.
          if (!failures.has(error)) throw error
        }),
      )
    const updating = updateIssueOptions(cache, WS)
    // Takes each issue with a chance of one in five, so the result can also be empty.
    const some = () => server.ids().filter(() => random.next() < 0.2)
    const labelChange = (issueId: string) => ({ issueId, labelId: `l${random.upTo(5)}` })
    const labelling = (kind: typeof attaching) =>
      issueLabelWriteOptions(cache, WS, kind, (named: ReturnType<typeof labelChange>) => named)
    const creating = issueCreateOptions(cache, WS, (fields: Partial<Issue>) => answer(() => server.create(fields)))
    /** Waits until no request is running, and compares every entry with a new response. */
    const expectTruth = async () => {
      // The clock must advance before the writes are awaited, because their delays are fake timers
      // and would otherwise never end. One request waits less than 400 ms, so 8000 also leaves
      // time for the refetches that follow.
      await vi.advanceTimersByTimeAsync(8000)
      await Promise.all(writes)
      writes.clear()
      const entries = [issueKeys.all(WS), labelKeys.all(WS)]
      for (const query of entries.flatMap((queryKey) => cache.getQueryCache().findAll({ queryKey }))) {
        const { queryKey, state } = query
        // An entry without observers may be outdated if it is marked stale.
        if (state.isInvalidated && !query.isActive()) continue
        expect(comparable(state.data), JSON.stringify(queryKey)).toEqual(comparable(server.read(queryKey)))
      }
    }

    // Checks the first load on its own, so that a later mismatch must come from the changes.
    await expectTruth()
    for (let n = 0; n < CHANGES; n++) {
      const id = random.oneOf(server.ids())
      // Picks one of 19 actions; the two that are listed twice are twice as likely. Creations need
      // fewer than 25 issues and deletions more than 12, otherwise the step does nothing.
      const act = random.oneOf<() => unknown>([
        () => server.update(id, change()),
        () => server.update(id, change()),
        () => write(updating, { id, ...change() }),
        () => write(updating, { id, ...change() }),
        () =>
          write(updating, {
            id,
            status: random.oneOf(statuses),
            position: random.upTo(100),
            move_intent: { before_id: random.oneOf(server.ids()), after_id: null },
          }),
        () => write(batchUpdateIssuesOptions(cache, WS), { ids: some(), updates: change() }),
        () => write(labelling(attaching), labelChange(id)),
        () => write(labelling(detaching), labelChange(id)),
        () => server.attachLabel(id, `l${random.upTo(5)}`),
        () => server.setProperties(id, { size: random.upTo(5) }),
        () => server.comment(id),
        () => server.ids().length < 25 && server.create({ id: `${seed}-new-${n}`, ...change() }),
        () => server.ids().length < 25 && write(creating, { id: `${seed}-new-${n}`, ...change() }),
        () => server.ids().length > 12 && server.delete(id),
        () => server.ids().length > 12 && write(deleteIssueOptions(cache, WS), id),
        () => server.ids().length > 12 && write(batchDeleteIssuesOptions(cache, WS), some().slice(0, 3)),
        () => show(issueKeys.detail(WS, id)),
        () => show(labelKeys.byIssue(WS, id)),
        () => random.next() < 0.5 && stops.length > 30 && stops.pop()!(),
      ])
      // The action isn't awaited, so that requests, events and reads of several steps overlap.
      act()
      // Usually continues without a pause. In a constant stream of changes, one refresh can hide that another was
      // missed, so there is an occasional pause too.
      if (random.next() < 0.2) await expectTruth()
      else await vi.advanceTimersByTimeAsync(random.upTo(60))
    }
    // The last steps may have ended without a pause, so their effects are checked here.
    await expectTruth()
  },
)
