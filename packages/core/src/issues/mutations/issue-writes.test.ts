/*
 * Runs the mutations for updates, batches, deletions and labels against a fake API and a cache
 * that holds the same three issues in several shapes: list, table, sub-issues, sidebar and
 * details. Many tests hold back the server's answer, look at the cache while the request is under
 * way, and then answer or refuse it. Calls of the realtime appliers in between stand for changes
 * by other people. At the end the tests check what was kept, what was rolled back and what is
 * marked to be read again.
 */
import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ApiError } from '../../api/api-error.ts'
import { onInboxIssueStatusChanged } from '../../inbox/cache/appliers.ts'
import { inboxKeys } from '../../inbox/keys.ts'
import { attaching, issueLabelWriteOptions } from '../../labels/issue-label-mutations.ts'
import { labelKeys } from '../../labels/keys.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { projectKeys } from '../../projects/keys.ts'
import type { InboxItem } from '../../types/inbox.ts'
import type { IssueTableRowsPage } from '../../types/issue-table.ts'
import type { Issue } from '../../types/issue.ts'
import { bucketIssues, getBucket, type BucketedIssueList } from '../cache/buckets.ts'
import type { SidebarList } from '../cache/issue-entries.ts'
import { addPendingWrite } from '../cache/pending-writes.ts'
import { issueKeys } from '../keys.ts'
import { onIssueUpdated } from '../realtime/appliers.ts'
import { selectRecentIssues, useRecentIssuesStore } from '../recent-issues.ts'
import { makeIssue, useFakeApi } from '../testing/fake-api.ts'
import { runMutation } from '../../cache/run-mutation.ts'
import { batchUpdateIssuesOptions } from './batch-update-issues.ts'
import { batchDeleteIssuesOptions, deleteIssueOptions } from './delete-issues.ts'
import { updateIssueOptions } from './update-issue.ts'

const WS = 'ws'
const list = issueKeys.listSorted(WS)
const rows = [...issueKeys.tableRows(WS, {}, { kind: 'none' }, null, false, null), 'page', null]
const sidebar = issueKeys.sidebar(WS, 'view:v', {}, 50)

let cache: QueryClient
let held: Issue[]
beforeEach(() => {
  cache = createQueryClient()
  // All three start at revision 1 under the same parent, so an event or answer with revision 2 or
  // 3 counts as newer than what is cached.
  held = ['a', 'b', 'c'].map((id, position) =>
    makeIssue({ id, position, title: id, revision: 1, parent_issue_id: 'p' }),
  )
  cache.setQueryData(list, bucketIssues(held))
  cache.setQueryData(rows, { rows: held.map((issue) => ({ issue, direct_child_count: 0 })), total: 3 })
  cache.setQueryData(issueKeys.children(WS, 'p'), held)
  cache.setQueryData(sidebar, { issues: held, total: 3 })
  for (const issue of held) cache.setQueryData(issueKeys.detail(WS, issue.id), issue)
})
afterEach(() => cache.clear())

const detail = (id: string) => cache.getQueryData<Issue>(issueKeys.detail(WS, id))
/**
 * Undefined both when the page isn't cached and when the issue has no row in it.
 */
const inTable = (id: string) =>
  cache.getQueryData<IssueTableRowsPage>(rows)?.rows.find(({ issue }) => issue.id === id)?.issue
const listed = (category: 'unstarted' | 'done') =>
  getBucket(cache.getQueryData<BucketedIssueList>(list)!, category).issues.map(({ id }) => id)
const inSidebar = (id: string) => cache.getQueryData<SidebarList>(sidebar)?.issues.find((issue) => issue.id === id)
/**
 * Invalidating doesn't refetch an entry that nothing observes, so the mark stays and can be
 * checked. The result is undefined for a key that isn't cached, which is why tests put placeholder
 * data under the keys they ask about.
 */
const isStale = (key: readonly unknown[]) => cache.getQueryState(key)?.isInvalidated

/** Response to one request. The test decides when it arrives. */
function answers<T>() {
  // Requests queue up in the order they were sent, and each answer or refusal settles the oldest.
  // With two updates under way, the first answer therefore goes to the first update.
  const waiting: { resolve: (answer: T) => void; reject: (error: Error) => void }[] = []
  const ask = vi.fn((..._request: unknown[]) => new Promise<T>((resolve, reject) => waiting.push({ resolve, reject })))
  const next = async () => {
    // A mutation sends its request only after `onMutate` has finished, so a test may want to
    // answer before there is anything to answer.
    await vi.waitFor(() => expect(waiting.length).toBeGreaterThan(0))
    return waiting.shift()!
  }
  return {
    ask,
    answer: async (answer: T) => (await next()).resolve(answer),
    refuse: async (error: Error) => (await next()).reject(error),
  }
}

describe('an update', () => {
  it('shows everywhere at once, and leaves the place of a dropped card to the server', async () => {
    const server = answers<Issue>()
    useFakeApi({ moveIssue: server.ask })
    const moving = runMutation(cache, updateIssueOptions(cache, WS), {
      id: 'a',
      status: 'done',
      position: 1.5,
      description: 'Long',
      suppress_run: true,
      move_intent: { before_id: 'b', after_id: 'c' },
    })
    // Once the request is out, `onMutate` is done and the optimistic change must be in the cache.
    await vi.waitFor(() => expect(server.ask).toHaveBeenCalled())
    for (const copy of [detail('a'), inTable('a')])
      expect(copy).toMatchObject({ status: 'done', status_category: 'done', position: 1.5 })
    // Both fields are sent but not shown at once: one is an option of the request, and the other
    // is among the fields left out of the optimistic patch.
    expect(detail('a')).not.toHaveProperty('description')
    expect(detail('a')).not.toHaveProperty('suppress_run')
    expect([listed('unstarted'), listed('done')]).toEqual([['b', 'c'], ['a']])
    // The position 1.5 is a local estimate and isn't sent. The server gets the two neighbours from
    // `move_intent` instead and works out the place itself.
    expect(server.ask).toHaveBeenCalledWith('a', {
      status: 'done',
      description: 'Long',
      suppress_run: true,
      before_id: 'b',
      after_id: 'c',
    })

    // The server chose 1.25, which has to replace the 1.5 shown so far.
    await server.answer({ ...held[0]!, status: 'done', status_category: 'done', position: 1.25, revision: 2 })
    await moving
    expect(detail('a')).toMatchObject({ position: 1.25, revision: 2 })
    expect(isStale(rows)).toBe(true)
  })

  it('that is refused takes back its own change and nobody else’s', async () => {
    const server = answers<Issue>()
    useFakeApi({ updateIssue: server.ask })
    const refusal = new ApiError('Somebody was faster', 409, 'Conflict')
    const writing = runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', status: 'done' })
    await vi.waitFor(() => expect(detail('a')?.status).toBe('done'))
    // Arrives while the update is still unanswered. Putting back a copy of the whole issue on
    // refusal would lose this title, so only the status may return to its old value.
    onIssueUpdated(cache, WS, { id: 'a', title: 'By an agent', revision: 2 })
    await server.refuse(refusal)
    await expect(writing).rejects.toBe(refusal)
    for (const copy of [detail('a'), inTable('a'), inSidebar('a')])
      expect(copy).toMatchObject({ status: 'todo', title: 'By an agent', revision: 2 })
    expect(listed('unstarted')).toHaveLength(3)
    // What was rolled back may be outdated by now, so these entries must be marked as well.
    for (const key of [list, rows, sidebar, issueKeys.detail(WS, 'a')]) expect(isStale(key)).toBe(true)
  })

  it('never shows an earlier value again while a later one is on its way', async () => {
    const server = answers<Issue>()
    useFakeApi({ updateIssue: server.ask })
    // Collects the status at each notification of the observer, so even a value that appears only
    // briefly is caught.
    const shown: (string | undefined)[] = []
    const observer = new QueryObserver<Issue>(cache, {
      queryKey: issueKeys.detail(WS, 'a'),
      queryFn: () => Promise.resolve({ ...held[0]!, status: 'in_review', revision: 3 }),
    })
    const stop = observer.subscribe(({ data }) => shown.push(data?.status))
    // Both updates start without waiting for each other, so the first answer comes while the
    // second is still unanswered.
    const writes = ['in_progress', 'in_review'].map((status) =>
      runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', status }),
    )
    await vi.waitFor(() => expect(server.ask).toHaveBeenCalledTimes(2))
    // This answer says "in_progress" while "in_review" is already shown. Applying it as it stands
    // would make the status jump back.
    await server.answer({ ...held[0]!, status: 'in_progress', revision: 2 })
    await writes[0]
    await server.answer({ ...held[0]!, status: 'in_review', revision: 3 })
    await writes[1]
    await vi.waitFor(() => expect(detail('a')?.revision).toBe(3))
    stop()
    // Drops repeats of the previous value, so any number of notifications is fine as long as the
    // status changes just once. A jump back would leave more than two values.
    expect(shown.filter((status, n) => status !== shown[n - 1])).toEqual(['in_progress', 'in_review'])
  })

  it('that somebody else has overwritten since is read again once it is answered', async () => {
    const server = answers<Issue>()
    useFakeApi({ updateIssue: server.ask })
    const writing = runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', title: 'Mine' })
    await vi.waitFor(() => expect(server.ask).toHaveBeenCalled())
    // The event has revision 3 and the answer below only revision 2, so the answer is older than
    // what the cache already holds. The title can't be settled from these two alone, and the issue
    // must be read again.
    onIssueUpdated(cache, WS, { id: 'a', title: 'Theirs', revision: 3 })
    await server.answer({ ...held[0]!, title: 'Mine', revision: 2 })
    await writing
    expect(isStale(issueKeys.detail(WS, 'a'))).toBe(true)
  })

  it('stays in the inbox while an event tells of an earlier status', async () => {
    const server = answers<Issue>()
    useFakeApi({ updateIssue: server.ask })
    const statuses = () => cache.getQueryData<InboxItem[]>(inboxKeys.list(WS))?.map((item) => item.issue_status)
    cache.setQueryData(inboxKeys.list(WS), [{ id: 'n', issue_id: 'a', issue_status: 'todo' }])
    const writing = runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', status: 'done' })
    await vi.waitFor(() => expect(server.ask).toHaveBeenCalled())
    // The user's own "done" is still under way, so this status must not replace it.
    onInboxIssueStatusChanged(cache, WS, 'a', 'in_progress')
    expect(statuses()).toEqual(['done'])
    await server.answer({ ...held[0]!, status: 'done', revision: 2 })
    await writing
    // The same event counts once the update has been answered, which shows that the protection
    // ends with the write.
    onInboxIssueStatusChanged(cache, WS, 'a', 'in_progress')
    expect(statuses()).toEqual(['in_progress'])
  })

  it('that is refused has all that showed it read again, since others may have changed it meanwhile', async () => {
    useFakeApi({ updateIssue: () => Promise.reject(new ApiError('Not yours', 403, 'Forbidden')) })
    cache.setQueryData(inboxKeys.list(WS), [{ id: 'n', issue_id: 'a', issue_priority: 'none' }])
    // The rejection is expected and swallowed here, because the test is about the state of the
    // cache afterwards.
    await runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', priority: 'high' }).catch(() => {})
    expect(inSidebar('a')?.priority).toBe('none')
    expect(cache.getQueryData(inboxKeys.list(WS))).toMatchObject([{ issue_priority: 'none' }])
    for (const key of [sidebar, inboxKeys.list(WS)]) expect(isStale(key)).toBe(true)
  })

  it('whose answer was lost is read again, since the server may have saved it all the same', async () => {
    // `fetch` rejects with a TypeError when the connection fails. Unlike an `ApiError`, this
    // doesn't tell whether the server handled the request.
    useFakeApi({ updateIssue: () => Promise.reject(new TypeError('Failed to fetch')) })
    // The description isn't shown optimistically, so there is nothing visible to roll back, and
    // still the issue must be read again.
    await runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', description: 'Long' }).catch(() => {})
    for (const key of [issueKeys.detail(WS, 'a'), list]) expect(isStale(key)).toBe(true)
  })

  it('keeps the value of a custom property that is still being written', async () => {
    const issues = answers<Issue>()
    useFakeApi({ updateIssue: issues.ask })
    const writing = runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', title: 'New' })
    // Stands for a property write that is still under way: the function is laid over whatever the
    // server says. The answer below has size 1 and other 1, so the cache must show size 2 and keep
    // other from the server.
    const end = addPendingWrite(cache, WS, 'a', (said) => ({ ...said, properties: { ...said.properties, size: 2 } }))
    await issues.answer({ ...held[0]!, title: 'New', revision: 8, properties: { size: 1, other: 1 } })
    await writing
    expect(detail('a')).toMatchObject({ title: 'New', revision: 8, properties: { size: 2, other: 1 } })
    expect(end()).toBe(true)
  })

  it('to another parent leaves the old one’s sub-issues', async () => {
    const server = answers<Issue>()
    useFakeApi({ updateIssue: server.ask })
    const counts = [issueKeys.childProgress(WS), issueKeys.childrenByParents(WS, ['p']), issueKeys.children(WS, 'q')]
    // The content doesn't matter. The keys only have to be in the cache, so that they can be
    // marked as stale.
    for (const key of counts) cache.setQueryData(key, [])
    const moving = runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', parent_issue_id: 'q' })
    await vi.waitFor(() => expect(server.ask).toHaveBeenCalled())
    // The issue leaves its old parent before the server has answered.
    expect(cache.getQueryData<Issue[]>(issueKeys.children(WS, 'p'))?.map(({ id }) => id)).toEqual(['b', 'c'])
    await server.answer({ ...held[0]!, parent_issue_id: 'q', revision: 2 })
    await moving
    for (const key of [...counts, issueKeys.children(WS, 'p')]) expect(isStale(key)).toBe(true)
  })

  it('has everything read again that the server groups, schedules and counts', async () => {
    useFakeApi({ updateIssue: async () => ({ ...held[0]!, status: 'done', revision: 2 }) })
    const sums = [
      issueKeys.assigneeGroups(WS, {}),
      issueKeys.myAssigneeGroups(WS, 'assigned', {}),
      issueKeys.projectGantt(WS, 'p'),
      projectKeys.list(WS),
      projectKeys.progress(WS, 'p'),
    ]
    // Empty placeholders are enough, since only the mark is checked.
    for (const key of sums) cache.setQueryData(key, [])
    await runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', status: 'done' })
    for (const key of sums) expect(isStale(key)).toBe(true)
  })
})

it('a batch that the server applies only in part shows what it was, and is read again', async () => {
  const server = answers<{ updated: number }>()
  useFakeApi({ batchUpdateIssues: server.ask })
  const writing = runMutation(cache, batchUpdateIssuesOptions(cache, WS), {
    ids: ['a', 'b', 'c'],
    updates: { status: 'done' },
  })
  await vi.waitFor(() => expect(listed('done')).toEqual(['a', 'b', 'c']))
  // Two of three is less than the number of ids, so the write is rolled back for all of them,
  // although the request itself succeeded and the mutation resolves with the answer.
  await server.answer({ updated: 2 })
  expect(await writing).toEqual({ updated: 2 })
  expect(held.map(({ id }) => detail(id)?.status)).toEqual(['todo', 'todo', 'todo'])
  expect(listed('unstarted')).toEqual(['a', 'b', 'c'])
  for (const key of [list, rows, ...held.map(({ id }) => issueKeys.detail(WS, id))]) expect(isStale(key)).toBe(true)
})

it('a batch that changes labels has them read again, and every list that they can decide about', async () => {
  useFakeApi({ batchUpdateIssues: async () => ({ updated: 1 }) })
  const keys = [labelKeys.byIssue(WS, 'a'), issueKeys.flat(WS, 'workspace', { label_ids: ['bug'] }), list]
  // The list keeps its issues from the setup. The other two keys get a filler that has the fields
  // of both a label entry and a paged list.
  for (const key of keys) cache.setQueryData(key, cache.getQueryData(key) ?? { labels: [], pages: [] })
  // `updates` is empty, so it is the label change that must cause the rereading.
  const change = { ids: ['a'], updates: {}, labels: { add: ['bug'] } }
  await runMutation(cache, batchUpdateIssuesOptions(cache, WS), change)
  for (const key of keys) expect(isStale(key)).toBe(true)
})

// Each kind of write must pass the same two checks on rereading. The writes are functions because
// `cache` is assigned in `beforeEach`, after this table has been built.
describe.each<{ what: string; write: () => Promise<unknown> }>([
  { what: 'an update', write: () => runMutation(cache, updateIssueOptions(cache, WS), { id: 'a', title: 'New' }) },
  {
    what: 'a batch',
    write: () => runMutation(cache, batchUpdateIssuesOptions(cache, WS), { ids: ['a'], updates: { priority: 'low' } }),
  },
  { what: 'a deletion', write: () => runMutation(cache, deleteIssueOptions(cache, WS), 'a') },
  {
    what: 'a label',
    write: () =>
      runMutation(
        cache,
        issueLabelWriteOptions(cache, WS, attaching, (labelId: string) => ({ issueId: 'a', labelId })),
        'bug',
      ),
  },
])('$what', ({ write }) => {
  beforeEach(() => {
    // One fake serves all four kinds of write, and each case uses the method it needs. The batch
    // reports one updated issue for its one id, so it counts as complete.
    useFakeApi({
      updateIssue: async () => ({ ...held[0]!, title: 'New', revision: 2 }),
      batchUpdateIssues: async () => ({ updated: 1 }),
      deleteIssue: async () => {},
      attachLabel: async () => ({ labels: [], issue_revision: 2 }),
    })
  })

  it('has the table on screen read once', async () => {
    const read = vi.fn(async () => ({ rows: [], total: 0 }))
    const stop = new QueryObserver(cache, { queryKey: rows, queryFn: read }).subscribe(() => {})
    await write()
    // Waits until no query is loading, so that a second read would have been counted too.
    await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
    stop()
    // Fails without a read as well as with two: a write that touches the table in several steps
    // must still cause a single request.
    expect(read).toHaveBeenCalledOnce()
  })

  it.each([
    { list: 'window', queryKey: issueKeys.flat(WS, 'workspace', {}) },
    { list: 'list of sub-issues', queryKey: issueKeys.children(WS, 'q') },
  ])('leaves no $list that loads for ever', async ({ queryKey }) => {
    // Neither key has data from the setup, so the write begins during the first load, which takes
    // 20 ms. If that load were cancelled and not started again, the query would stay pending
    // without data.
    const loading = new QueryObserver(cache, {
      queryKey,
      queryFn: () => new Promise((resolve) => setTimeout(() => resolve({ pages: [] }), 20)),
    })
    const stop = loading.subscribe(() => {})
    await write()
    await vi.waitFor(() => expect(loading.getCurrentResult().isSuccess).toBe(true))
    stop()
  })
})

describe('a deletion', () => {
  it('takes the issue from the lists at once, and back when it is refused', async () => {
    const server = answers<void>()
    useFakeApi({ deleteIssue: server.ask })
    const deleting = runMutation(cache, deleteIssueOptions(cache, WS), 'b')
    // The issue is gone from the list and from its parent's sub-issues while the request is still
    // unanswered.
    await vi.waitFor(() => expect(listed('unstarted')).toEqual(['a', 'c']))
    expect(cache.getQueryData<Issue[]>(issueKeys.children(WS, 'p'))).toHaveLength(2)
    await server.refuse(new ApiError('Not yours', 403, 'Forbidden'))
    await expect(deleting).rejects.toThrow('Not yours')
    // It has to come back in its old place between a and c, not at the end.
    expect(listed('unstarted')).toEqual(['a', 'b', 'c'])
    expect(cache.getQueryData<Issue[]>(issueKeys.children(WS, 'p'))).toHaveLength(3)
    expect(detail('b')).toBeDefined()
  })

  it('that is confirmed leaves nothing of the issue behind', async () => {
    useFakeApi({ deleteIssue: async () => {} })
    // These entries are kept by issue id alone, apart from the workspace's lists, and have to go
    // with the issue.
    const beside = [issueKeys.timeline('b'), issueKeys.subscribers('b'), issueKeys.subtreeTasks('b')]
    for (const key of beside) cache.setQueryData(key, [])
    setCurrentWorkspace('acme', WS)
    await Promise.resolve()
    // Both issues are visited, so the check at the end also shows that the other one stays among
    // the recent issues.
    for (const id of ['a', 'b']) useRecentIssuesStore.getState().recordVisit(WS, id)
    await runMutation(cache, deleteIssueOptions(cache, WS), 'b')
    // An undefined state means that the entry itself was removed, not just emptied or marked as
    // stale.
    for (const key of [issueKeys.detail(WS, 'b'), ...beside]) expect(cache.getQueryState(key)).toBeUndefined()
    expect(inTable('b')).toBeUndefined()
    expect(selectRecentIssues(WS)(useRecentIssuesStore.getState()).map(({ id }) => id)).toEqual(['a'])
  })

  it('of several issues that the server did only in part shows them all until they are read again', async () => {
    useFakeApi({ batchDeleteIssues: async () => ({ deleted: 1 }) })
    // One of two was deleted, and the answer doesn't say which. Both are therefore shown again,
    // and rereading the lists will tell which one is gone.
    await runMutation(cache, batchDeleteIssuesOptions(cache, WS), ['a', 'b'])
    expect(listed('unstarted')).toEqual(['a', 'b', 'c'])
    for (const key of [list, rows, issueKeys.detail(WS, 'a')]) expect(isStale(key)).toBe(true)
  })
})
