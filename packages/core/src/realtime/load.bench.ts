import { QueryObserver, type QueryKey } from '@tanstack/react-query'
import { chatKeys } from '../chat/keys.ts'
import { issueKeys } from '../issues/keys.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { attachRealtimeSync } from './sync.ts'
import { WSClient, type RealtimeMessage } from './ws-client.ts'

const WS = 'w1'
const ISSUES_PER_PAGE = 50
/** The simulated response time of a nearby server. */
const ANSWER_MS = 60

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Node can measure how busy its thread is, but the browser's types don't contain this function. */
const threadUse = (performance as unknown as { eventLoopUtilization: (since?: object) => { utilization: number } })
  .eventLoopUtilization

export interface RealtimeLoad {
  /** The share of the thread's time that events took, from 0 to 1. */
  threadShare: number
  /** Requests caused by events, for all observed queries together. */
  readsPerSecond: number
  /** Whether every observed query has the server's latest data. */
  isCurrent: boolean
}

/** Simulates a page with many cached issues and a constant stream of events, like in a large team with many agents. */
export async function measureRealtimeLoad({
  seconds = 5,
  perSecond = 200,
  pages = 1000,
  details = 1400,
} = {}): Promise<RealtimeLoad> {
  setCurrentWorkspace('acme', WS)
  const cache = createQueryClient()
  const client = new WSClient('ws://localhost/ws')
  client.setAuth(null, 'acme')

  const issue = (n: number) => ({ id: `i${n}`, title: `Issue ${n}`, status: 'todo', revision: 1, labels: [] })
  const rows = (page: number) =>
    Array.from({ length: ISSUES_PER_PAGE }, (_, row) => ({ issue: issue(page * ISSUES_PER_PAGE + row) }))
  const table = issueKeys.tableRows(WS, { sort: { field: 'position' } }, { kind: 'none' }, null, false, null)
  for (let page = 0; page < pages; page++) cache.setQueryData([...table, 'page', page], { rows: rows(page) })
  for (let n = 0; n < details; n++) cache.setQueryData(issueKeys.detail(WS, `i${n}`), issue(n))

  let serverState = 0
  let reads = 0
  const shown: QueryKey[] = [
    [...table, 'page', 0],
    issueKeys.detail(WS, 'i0'),
    issueKeys.timeline('i0'),
    issueKeys.tasks('i0'),
    issueKeys.childProgress(WS),
    workspaceKeys.agents(WS),
    chatKeys.sessions(WS),
  ]
  const read = async () => {
    reads += 1
    const state = serverState
    await wait(ANSWER_MS)
    return { state, rows: rows(0) }
  }
  const stops = shown.map((queryKey) => new QueryObserver(cache, { queryKey, queryFn: read }).subscribe(() => {}))
  const detach = attachRealtimeSync(client, { cache })
  await wait(2 * ANSWER_MS)

  /** The events of one issue change, including those for runs and comments. */
  const frameOf = (n: number): RealtimeMessage => {
    const id = `i${n % 3 === 0 ? 0 : n % details}`
    const kinds: RealtimeMessage[] = [
      { type: 'issue:updated', payload: { issue: { ...issue(0), id, revision: n }, status_changed: true } },
      { type: 'activity:created', payload: { issue_id: id } },
      { type: 'comment:created', payload: { comment: { issue_id: id }, issue_revision: n } },
      { type: 'task:running', payload: { issue_id: id, task_id: `t${n}` } },
    ]
    return kinds[n % kinds.length]!
  }

  reads = 0
  const before = threadUse()
  const startedAt = performance.now()
  for (let sent = 0; sent < seconds * perSecond;) {
    const due = ((performance.now() - startedAt) / 1000) * perSecond
    for (; sent < due; sent++) {
      serverState += 1
      client.dispatch(frameOf(sent))
    }
    await wait(5)
  }
  const { utilization: threadShare } = threadUse(before)
  const readsPerSecond = reads / seconds

  // Ends with one event of each kind for the observed issue.
  serverState += 1
  for (const n of [0, 1, 2, 3])
    client.dispatch({ ...frameOf(n), payload: { ...(frameOf(n).payload as object), issue_id: 'i0' } })
  client.dispatch({ type: 'agent:updated' })
  client.dispatch({ type: 'chat:session_updated' })
  await wait(1500)
  const isCurrent = shown.every((key) => cache.getQueryData<{ state: number }>(key)?.state === serverState)

  detach()
  for (const stop of stops) stop()
  cache.clear()
  return { threadShare, readsPerSecond, isCurrent }
}
