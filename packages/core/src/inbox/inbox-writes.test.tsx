/*
 * Runs the inbox mutation hooks against a fake API and checks what they leave in the query cache.
 * Each test starts with a new client that holds a live list and one page of the archive. A hook is
 * rendered inside its provider, its mutation is called, and the cached data is read back. Where a
 * test has to see the state between the optimistic write and the result, it holds the server's
 * answer open.
 */
import { QueryClientProvider, QueryObserver, type QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { InboxItem, SnoozedInboxEntry } from '../types/inbox.ts'
import { useArchiveAllInbox } from './archive-batches.ts'
import { onInboxInvalidate } from './cache/appliers.ts'
import { cachedInboxSnoozedUntil } from './cached-inbox-items.ts'
import { inboxListOptions } from './inbox-list.ts'
import {
  useArchiveInbox,
  useMarkInboxRead,
  useMarkInboxUnread,
  useSnoozeInbox,
  useUnarchiveInbox,
  useUnsnoozeInbox,
  useUnsubscribeArchiveInbox,
} from './inbox-mutations.ts'
import { inboxKeys } from './keys.ts'

const WS = 'ws'
const notice = (id: string, issue_id: string | null, more: Partial<InboxItem> = {}): InboxItem => ({
  id,
  workspace_id: WS,
  type: 'new_comment',
  issue_id,
  read: false,
  archived: false,
  created_at: '2026-01-02',
  ...more,
})
const archivedNotice = notice('old', 'a', { archived: true })
const pages = [...inboxKeys.pages(WS), {}]

let cache: QueryClient
beforeEach(() => {
  setCurrentWorkspace('acme', WS)
  cache = createQueryClient()
  // `a1` and `a2` share issue `a` and so form one row, while `n` has no issue and stands alone.
  // `old` belongs to issue `a` too, but lies in the archive.
  cache.setQueryData(inboxKeys.list(WS), [notice('a1', 'a'), notice('a2', 'a'), notice('n', null)])
  cache.setQueryData(pages, { pages: [{ items: [archivedNotice], nextCursor: null }], pageParams: [null] })
})
afterEach(() => cache.clear())

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={cache}>{children}</QueryClientProvider>
)
const hook = async <T,>(use: () => T): Promise<T> => (await renderHook(use, { wrapper })).result.current
/**
 * Live notifications come first and archived ones after them, and the expected arrays rely on this
 * order. A missing cache entry counts as empty.
 */
const listed = (isMeant: (item: InboxItem) => boolean) =>
  [
    ...(cache.getQueryData<InboxItem[]>(inboxKeys.list(WS)) ?? []),
    ...(cache.getQueryData<{ pages: { items: InboxItem[] }[] }>(pages)?.pages[0]?.items ?? []),
  ]
    .filter(isMeant)
    .map(({ id }) => id)

it.each([
  {
    does: 'reads a whole row',
    use: useMarkInboxRead,
    id: 'a1',
    isMeant: (item: InboxItem) => item.read,
    now: ['a1', 'a2'],
  },
  {
    does: 'reads what has no issue alone',
    use: useMarkInboxRead,
    id: 'n',
    isMeant: (item: InboxItem) => item.read,
    now: ['n'],
  },
  {
    does: 'archives a whole row',
    use: useArchiveInbox,
    id: 'a2',
    // Archiving `a2` marks `a1` as well. Both stay in the cached list with `archived` set, and
    // `old` follows from the archive page, where it was archived from the start.
    isMeant: (item: InboxItem) => item.archived === true,
    now: ['a1', 'a2', 'old'],
  },
  {
    does: 'restores from the archive',
    use: useUnarchiveInbox,
    id: 'old',
    isMeant: (item: InboxItem) => item.archived === true,
    now: [],
  },
])('$does at once, and takes it back when the server refuses', async ({ use, id, isMeant, now }) => {
  // `refuse` does nothing until a request starts and swaps in that request's `reject`. The promise
  // stays pending until then, so the optimistic state can be observed before the refusal.
  let refuse = () => {}
  const call = () => new Promise((_resolve, reject) => (refuse = () => reject(new Error('Refused'))))
  useFakeApi({ markInboxRead: call, archiveInbox: call, unarchiveInbox: call })
  const before = listed(isMeant)
  const written = (await hook(use)).mutateAsync(id)
  await vi.waitFor(() => expect(listed(isMeant)).toEqual(now))
  refuse()
  await expect(written).rejects.toThrow('Refused')
  expect(listed(isMeant)).toEqual(before)
})

it.each([
  { which: 'only the given rows', rows: ['b'], sent: ['archive b'], left: ['a1'] },
  { which: 'the whole inbox in one request if no rows are given', rows: undefined, sent: ['archive all'], left: [] },
])('archives $which', async ({ rows, sent, left }) => {
  const requests: string[] = []
  useFakeApi({
    archiveInbox: async (id: string) => void requests.push(`archive ${id}`),
    archiveAllInbox: async () => void requests.push('archive all'),
  })
  const notices = [notice('a1', 'a'), notice('b', 'b'), notice('b2', 'b')]
  cache.setQueryData(inboxKeys.list(WS), notices)
  const archive = await hook(useArchiveAllInbox)
  await archive(rows && notices.filter(({ id }) => rows.includes(id)))
  expect(requests).toEqual(sent)
  // A removed notification and one marked as archived both count as gone. With `rows: ['b']`, the
  // single request for `b` also takes `b2`, which has the same issue, and `a1` is left.
  expect(listed(({ id, archived }) => id !== 'old' && !archived)).toEqual(left)
})

it('shows one read state for a notification wherever it stands', async () => {
  useFakeApi({ markInboxUnread: async () => {} })
  // The same id is put in both the live list and the archive page, so an update of just one of
  // them would leave `old` in the result.
  cache.setQueryData(inboxKeys.list(WS), [notice('old', 'a', { read: true })])
  cache.setQueryData(pages, { pages: [{ items: [{ ...archivedNotice, read: true }] }], pageParams: [null] })
  await (await hook(useMarkInboxUnread)).mutateAsync('old')
  expect(listed(({ read }) => read)).toEqual([])
})

it('rows that are archived one after another don’t come back in between', async () => {
  const onServer = new Set(['a1', 'b', 'c'])
  const read = vi.fn(async () => [...onServer].map((id) => notice(id, null)))
  const answers: (() => void)[] = []
  useFakeApi({
    listInbox: read,
    archiveInbox: (id: string) =>
      new Promise<void>((resolve) => {
        // The server's data changes when the test calls the answer, so a fetch before that still
        // returns the notification.
        answers.push(() => {
          onServer.delete(id)
          resolve()
        })
      }),
  })
  const seen: string[][] = []
  cache.removeQueries({ queryKey: inboxKeys.list(WS) })
  const observer = new QueryObserver(cache, inboxListOptions(WS))
  const stop = observer.subscribe(({ data }) => seen.push((data ?? []).map(({ id }) => id)))
  await vi.waitFor(() => expect(seen.at(-1)).toEqual(['a1', 'b', 'c']))
  const { mutateAsync } = await hook(useArchiveInbox)
  const writes = [mutateAsync('a1'), mutateAsync('b')]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  // Drops the states from before the two optimistic writes. From here on, `seen` may show nothing
  // but `c`.
  seen.length = 0
  answers[0]!()
  await writes[0]
  // The event for the first write arrives while the second is still running.
  onInboxInvalidate(cache, WS)
  answers[1]!()
  await Promise.all(writes)
  // One call is the first load, the other the refetch after both writes. A fetch while `b` was
  // still pending would have returned `b` and `c`, and `seen` would contain `b,c`.
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2))
  await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
  expect(new Set(seen.map(String))).toEqual(new Set(['c']))
  stop()
})

it('puts an issue off, to another day, and back', async () => {
  const asleep = (issue_id: string, snoozed_until: string): SnoozedInboxEntry => ({
    issue_id,
    item_id: `${issue_id}1`,
    snoozed_until,
    snoozed_at: '2026-01-01',
    updates: 2,
  })
  const day = (count: number) => new Date(Date.now() + count * 24 * 60 * 60 * 1000)
  cache.setQueryData(inboxKeys.snoozed(WS), [asleep('a', day(1).toISOString()), asleep('b', day(2).toISOString())])
  useFakeApi({ snoozeInbox: async () => {}, unsnoozeInbox: async () => {} })
  const entries = () => cache.getQueryData<SnoozedInboxEntry[]>(inboxKeys.snoozed(WS))?.map(({ issue_id }) => issue_id)

  await (await hook(useSnoozeInbox)).mutateAsync({ id: 'a1', until: day(3) })
  // `a` moves from day 1 to day 3, behind `b` on day 2, because the entries are ordered by the
  // time at which their snooze ends.
  expect(entries()).toEqual(['b', 'a'])
  // The snooze was requested for `a1` but covers the issue, so `a2` reports the same time.
  expect(cachedInboxSnoozedUntil(cache, WS, 'a2')).toBe(
    cache.getQueryData<InboxItem[]>(inboxKeys.list(WS))?.[0]?.snoozed_until,
  )

  await (await hook(useUnsnoozeInbox)).mutateAsync({ id: 'a1', read: true })
  expect(entries()).toEqual(['b'])
  expect(cachedInboxSnoozedUntil(cache, WS, 'a1')).toBeNull()
  expect(listed(({ read }) => read)).toEqual(['a1', 'a2'])
})

it('archives nothing when leaving the issue was refused, and says so though the screen has moved on', async () => {
  const archiveInbox = vi.fn<() => Promise<void>>()
  useFakeApi({ archiveInbox, unsubscribeFromIssue: () => Promise.reject(new Error('Refused')) })
  const onError = vi.fn<(error: Error, variables: object) => void>()
  // `onError` is given to the hook and not to `mutateAsync`, because React Query skips the
  // callbacks of a single call once the component has unmounted.
  const { result, unmount } = await renderHook(() => useUnsubscribeArchiveInbox({ onError }), { wrapper })
  const written = result.current.mutateAsync({ id: 'a1', issueId: 'a' })
  await unmount()
  await expect(written).rejects.toThrow('Refused')
  expect(onError).toHaveBeenCalledWith(expect.any(Error), { id: 'a1', issueId: 'a' })
  expect(archiveInbox).not.toHaveBeenCalled()
  expect(listed(({ archived }) => archived === true)).toEqual(['old'])
})
