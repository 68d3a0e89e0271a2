/*
 * Exercises the smaller issue writes, such as comments, reactions, subscriptions, unread marks,
 * view preferences and labels, against a fake API and a real query cache. Each test seeds the
 * cache entries it needs, runs a hook inside a provider for that cache, and reads the entries
 * back. Several fakes look at the cache while the request is under way, which separates the
 * optimistic state from the final one. The cache, the current workspace and the signed-in user are
 * set anew before each test.
 */
import { QueryClientProvider, QueryObserver, type QueryClient, type QueryKey } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { createStore } from 'zustand/vanilla'
import { ApiError } from '../../api/api-error.ts'
import { registerAuthStore, type AuthState } from '../../auth/auth-store.ts'
import { useAttachLabel } from '../../labels/issue-label-mutations.ts'
import { labelKeys } from '../../labels/keys.ts'
import { useDeleteLabel } from '../../labels/label-mutations.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { setCurrentWorkspace, useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { Comment, TimelineEntry } from '../../types/comment.ts'
import type { Issue, IssueLabel, IssueSubscriber } from '../../types/issue.ts'
import { bucketIssues, flattenIssueBuckets, type BucketedIssueList } from '../cache/buckets.ts'
import { issueKeys } from '../keys.ts'
import { issueUnreadKeys, issueViewPrefKeys } from '../side-keys.ts'
import { makeIssue, useFakeApi } from '../testing/fake-api.ts'
import { useCreateComment, useUpdateComment } from './comments.ts'
import { useCreateIssue } from './create-issue.ts'
import { useSetIssueUnread } from './issue-unread.ts'
import { useToggleCommentReaction, useToggleIssueReaction } from './reactions.ts'
import { useToggleIssueSubscriber } from './subscribers.ts'
import { useUpdateIssueViewPreference } from './view-preference.ts'

const WS = 'ws'
/**
 * A function and not a shared promise, so that a rejection comes into being only when a fake is
 * called and a caller is there to handle it.
 */
const refuse = (status = 403) => Promise.reject(new ApiError('Refused', status, ''))

let cache: QueryClient
beforeEach(() => {
  setCurrentWorkspace('acme', WS)
  // The cast allows a state with nothing but the user's id, which matches the author of the
  // comment below.
  registerAuthStore(createStore<AuthState>()(() => ({ user: { id: 'ann' } }) as AuthState))
  cache = createQueryClient()
})
afterEach(() => cache.clear())

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={cache}>{children}</QueryClientProvider>
)
/**
 * Returns the value of the first render. Later renders don't update it, so a test that rerenders
 * has to use `renderHook` itself.
 */
const hook = async <T,>(use: () => T): Promise<T> => (await renderHook(use, { wrapper })).result.current
/**
 * Gives undefined, not false, if the cache has no entry for the key.
 */
const isStale = (key: QueryKey) => cache.getQueryState(key)?.isInvalidated

/**
 * The date lies between those of `c1` and `c3` in the test below, so the right place for this
 * comment is the middle.
 */
const comment: Comment = {
  id: 'c2',
  issue_id: 'i',
  content: 'New',
  author_type: 'member',
  author_id: 'ann',
  created_at: '2026-02-03',
}
/**
 * The content equals the id, so the text before an edit is known without a separate value.
 */
const entry = (id: string, created_at: string): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: 'member',
  actor_id: 'bob',
  created_at,
  content: id,
})

it.each([
  { when: 'nobody has read the timeline', before: undefined, after: ['c2'], stale: true },
  { when: 'others have written', before: ['c1', 'c3'], after: ['c1', 'c2', 'c3'], stale: false },
  { when: 'its event came first', before: ['c1', 'c2'], after: ['c1', 'c2'], stale: false },
])('a new comment takes its place once when $when', async ({ before, after, stale }) => {
  useFakeApi({ createComment: async () => ({ ...comment, issue_revision: 2 }) })
  const key = issueKeys.timeline('i')
  // The day is the id's digit plus one: `c1` gets 2026-02-02, `c2` 2026-02-03 and `c3` 2026-02-04.
  // If `before` is undefined, `setQueryData` creates no entry, which stands for a timeline that
  // was never loaded.
  cache.setQueryData(
    key,
    before?.map((id) => entry(id, `2026-02-0${Number(id[1]) + 1}`)),
  )
  await (await hook(() => useCreateComment('i'))).mutateAsync({ content: 'New' })
  expect(cache.getQueryData<TimelineEntry[]>(key)?.map(({ id }) => id)).toEqual(after)
  // A timeline that contains only the new comment must be stale, so that the page fetches the rest.
  expect(isStale(key)).toBe(stale)
})

it('what is new goes where it was made, whatever the page shows when the answer comes', async () => {
  const lists = [WS, 'other'].map((ws) => issueKeys.listSorted(ws))
  for (const key of lists) cache.setQueryData(key, bucketIssues([]))
  let answer = () => {}
  // Holds both answers back until `answer` is called, so the page can change while the requests
  // are pending.
  const shown = new Promise<void>((resolve) => {
    answer = resolve
  })
  useFakeApi({
    createComment: () => shown.then(() => comment),
    createIssue: () => shown.then(() => makeIssue({ id: 'new' })),
  })
  const { result, rerender } = await renderHook(
    (issueId?: string) => ({ comment: useCreateComment(issueId!), issue: useCreateIssue() }),
    { wrapper, initialProps: 'i' },
  )
  const writes = [
    result.current.comment.mutateAsync({ content: 'New' }),
    result.current.issue.mutateAsync({ title: 'New' }),
  ]
  // Both mutations must have begun before the switch. Otherwise they could pick up the new
  // workspace or issue, and the test would prove nothing.
  await vi.waitFor(() => expect(cache.isMutating()).toBe(2))
  // From here on the page shows issue `j` in another workspace, but the pending writes belong to
  // `i` and to the first workspace.
  setCurrentWorkspace('other', 'other')
  await rerender('j')
  answer()
  await Promise.all(writes)
  // The comment is in the timeline of `i`, and `j` has none. Likewise, the new issue is in the
  // first workspace's list alone.
  expect(['i', 'j'].map((id) => cache.getQueryData<TimelineEntry[]>(issueKeys.timeline(id))?.length)).toEqual([
    1,
    undefined,
  ])
  expect(lists.map((key) => flattenIssueBuckets(cache.getQueryData<BucketedIssueList>(key)!).length)).toEqual([1, 0])
})

it('a refused edit of a comment gives the text back', async () => {
  const key = issueKeys.timeline('i')
  cache.setQueryData(key, [entry('c1', '2026-02-03')])
  const seen: (string | undefined)[] = []
  const textOf = () => cache.getQueryData<TimelineEntry[]>(key)?.[0]?.content
  useFakeApi({
    updateComment: () => {
      // Records the text at the moment of the request, when the optimistic edit must already be
      // visible.
      seen.push(textOf())
      return refuse(409)
    },
  })
  const editing = (await hook(() => useUpdateComment('i'))).mutateAsync({
    commentId: 'c1',
    content: 'Edited',
    attachmentIds: [],
  })
  await expect(editing).rejects.toThrow('Refused')
  // The first value was seen during the request, the second after the refusal had restored the
  // text.
  expect([...seen, textOf()]).toEqual(['Edited', 'c1'])
})

it('following an issue again leaves one entry, by hand', async () => {
  const key = issueKeys.subscribers('i')
  const subscriber = { issue_id: 'i', user_type: 'member', user_id: 'ann', reason: 'assignee', delivery: 'key_updates' }
  cache.setQueryData(key, [subscriber])
  useFakeApi({ subscribeToIssue: async () => {} })
  const toggle = await hook(() => useToggleIssueSubscriber('i'))
  await toggle.mutateAsync({ userId: 'ann', userType: 'member', subscribed: false })
  // `toEqual` treats an undefined property like a missing one, so this requires that the old
  // `delivery` value is gone, however it was removed. The single element shows that the existing
  // entry was replaced and not joined by a second.
  expect(cache.getQueryData<IssueSubscriber[]>(key)).toEqual([{ ...subscriber, reason: 'manual', delivery: undefined }])
})

it('a reaction to a comment is in the timeline before its refetch', async () => {
  const key = issueKeys.timeline('i')
  const reaction = { id: 'r', comment_id: 'c1', emoji: '🎉', actor_type: 'member', actor_id: 'ann' } as const
  cache.setQueryData(key, [{ ...entry('c1', '2026-02-03'), revision: 5 }])
  useFakeApi({ addReaction: async () => reaction, removeReaction: async () => {} })
  const { mutateAsync: toggle } = await hook(() => useToggleCommentReaction('i'))
  const reactions = () => cache.getQueryData<TimelineEntry[]>(key)?.[0]?.reactions
  await toggle({ commentId: 'c1', emoji: '🎉' })
  expect(reactions()).toEqual([reaction])
  await toggle({ commentId: 'c1', emoji: '🎉', existing: reaction })
  expect(reactions()).toEqual([])
  // No observer is mounted on the timeline, so the refresh marks the entry as stale without
  // fetching. The reactions checked above can therefore come only from the mutation itself.
  expect(isStale(key)).toBe(true)
})

it('an answer about a reaction that is older than the issue changes nothing', async () => {
  const issue = makeIssue({ id: 'i', revision: 5, reactions: [] })
  const key = issueKeys.detail(WS, 'i')
  cache.setQueryData(key, issue)
  const reaction = { id: 'r', emoji: '🎉', actor_type: 'member', actor_id: 'ann' }
  // The cached issue has revision 5. An answer with the same revision is taken as already included
  // and adds nothing, while revision 6 adds the reaction.
  for (const [issue_revision, count] of [
    [5, 0],
    [6, 1],
  ]) {
    useFakeApi({ addIssueReaction: async () => ({ ...reaction, issue_revision }) })
    await (await hook(() => useToggleIssueReaction('i'))).mutateAsync({ emoji: '🎉' })
    expect(cache.getQueryData<Issue>(key)?.reactions).toHaveLength(count!)
  }
})

it('unread marks are tried again only while that can help', async () => {
  vi.useFakeTimers()
  try {
    cache.setQueryData(issueUnreadKeys.all(WS), [{ issue_id: 'i' }])
    // A 503 may pass, so the request is made three times in all. A 404 won't change by asking
    // again, so there is one request.
    for (const [status, times] of [
      [503, 3],
      [404, 1],
    ]) {
      const markIssueRead = vi.fn((..._asked: unknown[]) => refuse(status))
      useFakeApi({ markIssueRead })
      // The previous round ended in the other workspace, so it is set back before the hook reads
      // it.
      setCurrentWorkspace('acme', WS)
      const reading = (await hook(() => useSetIssueUnread(useWorkspaceId(), false))).mutateAsync('i')
      // Attached at once, because the rejection happens while the timers advance and would
      // otherwise count as unhandled.
      const outcome = reading.catch((error: unknown) => error)
      await vi.advanceTimersByTimeAsync(100)
      // After 100 ms the 503 case is still waiting for its next attempt, so the mark stays hidden.
      // The 404 case has already failed, and its mark is back.
      expect(cache.getQueryData(issueUnreadKeys.all(WS))).toHaveLength(status === 503 ? 0 : 1)
      // Switched between attempts: the later ones must still name `acme`, where the issue was
      // marked, and not the workspace now shown.
      setCurrentWorkspace('other', 'other')
      await vi.advanceTimersByTimeAsync(10_000)
      expect(await outcome).toMatchObject({ status })
      expect(markIssueRead.mock.calls).toEqual(Array.from({ length: times! }, () => ['i', 'acme']))
      expect(cache.getQueryData(issueUnreadKeys.all(WS))).toHaveLength(1)
    }
  } finally {
    // In `finally`, so that a failed expectation doesn't leave fake timers to the following tests,
    // whose `waitFor` calls and delays need real time.
    vi.useRealTimers()
  }
})

it('quick changes of a view preference reach the server in order', async () => {
  const scope = { scope_type: 'sidebar' }
  const key = issueViewPrefKeys.scope(WS, scope)
  const stored = { ...scope, updated_at: '2026-01-02', prefs: { order: ['a', 'b'], hidden: [] as string[] } }
  const saved: string[][] = []
  // Returns a copy, so that a save, which assigns `stored.prefs`, can't change the cached object
  // unnoticed.
  const read = vi.fn(async () => ({ ...stored }))
  const stop = new QueryObserver(cache, { queryKey: key, queryFn: read }).subscribe(() => {})
  await vi.waitFor(() => expect(cache.getQueryData(key)).toBeDefined())
  useFakeApi({
    putIssueViewPreference: async ({ prefs }: typeof stored) => {
      stored.prefs = prefs
      saved.push(prefs.order)
    },
  })
  const save = await hook(() => useUpdateIssueViewPreference(WS, scope))
  // None of the saves is awaited, so the second and third are requested while the first is still
  // pending. Each one must reach the server, in this order.
  for (const order of [['b'], ['b', 'c'], ['c', 'b']]) save({ order, hidden: [] })
  await vi.waitFor(() => expect(cache.isMutating()).toBe(0))
  expect(saved).toEqual([['b'], ['b', 'c'], ['c', 'b']])
  await vi.waitFor(() => expect(cache.getQueryData(key)).toEqual(stored))
  // One read is the first load and the other follows the saves. Three saves in quick succession
  // thus cause a single refetch.
  expect(read).toHaveBeenCalledTimes(2)
  stop()
})

it('a refused label leaves the issue', async () => {
  const bug: IssueLabel = { id: 'bug', name: 'bug', color: '#112233' }
  cache.setQueryData(labelKeys.list(WS), { labels: [bug], total: 1 })
  cache.setQueryData(issueKeys.detail(WS, 'i'), makeIssue({ id: 'i', labels: [], revision: 1 }))
  cache.setQueryData(labelKeys.byIssue(WS, 'i'), { labels: [], issue_revision: 1 })
  const labelsOf = () => cache.getQueryData<Issue>(issueKeys.detail(WS, 'i'))?.labels?.map(({ id }) => id)
  useFakeApi({
    attachLabel: async () => {
      // Inside the fake, so it checks the optimistic label before the refusal. If it fails, its
      // error takes the place of "Refused" and the test fails below.
      expect(labelsOf()).toEqual(['bug'])
      return refuse()
    },
  })
  await expect((await hook(() => useAttachLabel('i'))).mutateAsync('bug')).rejects.toThrow('Refused')
  expect(labelsOf()).toEqual([])
  // Besides being rolled back, the issue is marked as stale, so that its next use fetches the
  // server's state.
  expect(isStale(issueKeys.detail(WS, 'i'))).toBe(true)
})

it('labels attached one after the other all stay while the server answers', async () => {
  const labels = ['bug', 'idea', 'wish'].map((id) => ({ id, name: id, color: '#112233' }))
  const key = labelKeys.byIssue(WS, 'i')
  cache.setQueryData(labelKeys.list(WS), { labels, total: 3 })
  cache.setQueryData(issueKeys.detail(WS, 'i'), makeIssue({ id: 'i', labels: [], revision: 1 }))
  const attached: IssueLabel[] = []
  // The revision starts at 1, like the cached issue, and rises by one with each attached label.
  const answer = () => ({ labels: [...attached], issue_revision: attached.length + 1 })
  useFakeApi({
    async attachLabel(_issueId: string, labelId: string) {
      // The answers come after about 10, 20 and 30 ms and contain one, two and three labels. An
      // early answer that simply replaced the cache would make labels vanish that the user has
      // already attached.
      await new Promise((resolve) => setTimeout(resolve, 10 * (1 + labels.findIndex(({ id }) => id === labelId))))
      attached.push(labels.find(({ id }) => id === labelId)!)
      return answer()
    },
  })
  const shown: number[] = []
  const observer = new QueryObserver<{ labels: IssueLabel[] }>(cache, { queryKey: key, queryFn: async () => answer() })
  // Records the number of labels at each change the observer reports, so that a short drop is
  // caught even if the final state is right.
  const stop = observer.subscribe(({ data }) => shown.push(data?.labels.length ?? 0))
  await vi.waitFor(() => expect(cache.getQueryData(key)).toBeDefined())
  const attach = await hook(() => useAttachLabel('i'))
  await Promise.all(labels.map(({ id }) => attach.mutateAsync(id)))
  await vi.waitFor(() => expect(cache.isFetching()).toBe(0))
  stop()
  // Equal to its sorted copy only if the number never went down. For example, 0, 1, 3 passes, but
  // 0, 3, 1, 3 doesn't. `toSorted` leaves `shown` itself unchanged.
  expect(shown).toEqual(shown.toSorted((a, b) => a - b))
  expect(cache.getQueryData<Issue>(issueKeys.detail(WS, 'i'))?.labels).toHaveLength(3)
})

it('a label that can’t be deleted comes back to its catalog', async () => {
  const catalog = { labels: [{ id: 'bug', name: 'bug', color: '#112233' }], total: 1 }
  cache.setQueryData(labelKeys.list(WS), catalog)
  useFakeApi({
    deleteLabel: () => {
      // The total has to fall together with the list while the request is pending, and the refusal
      // must bring both back.
      expect(cache.getQueryData(labelKeys.list(WS))).toEqual({ labels: [], total: 0 })
      return refuse()
    },
  })
  await expect((await hook(() => useDeleteLabel())).mutateAsync('bug')).rejects.toThrow('Refused')
  expect(cache.getQueryData(labelKeys.list(WS))).toEqual(catalog)
})
