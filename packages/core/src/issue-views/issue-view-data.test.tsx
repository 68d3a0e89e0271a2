/*
 * Tests the hooks that write issue views and the one that picks the active view, with a fake API
 * and a cache filled by hand. The writes must update each cached list that the view belongs to,
 * and successive changes must carry the revision that the previous answer returned. The active
 * view depends on the stored id and on the list of its scope, so the last hook test controls
 * exactly when that list is answered.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import type { IssueView } from '../api/endpoints/views.ts'
import { refresh } from '../cache/entries.ts'
import { issueViewKeys } from '../issues/side-keys.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { MY_VIEW_SCOPE, useActiveIssueViewStore, WORKSPACE_SCOPE } from '../paths/active-issue-view.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import {
  canManageIssueView,
  useCreateIssueView,
  useDeleteIssueView,
  useUpdateIssueView,
} from './issue-view-mutations.ts'
import { useActiveIssueView } from './use-active-issue-view.ts'

/**
 * Holds just the fields that these tests use, hence the cast.
 */
const view = (id: string, fields: Partial<IssueView> = {}) =>
  ({ id, name: id, scope_type: 'workspace', scope_id: null, revision: 1, ...fields }) as IssueView

let cache: QueryClient
const listKey = issueViewKeys.list('ws', WORKSPACE_SCOPE)
/**
 * Gives "name revision" for each view, or undefined if the list isn't in the cache, which differs
 * from an empty list.
 */
const held = (key: readonly unknown[]) =>
  cache.getQueryData<IssueView[]>(key)?.map(({ name, revision }) => `${name} ${revision}`)

beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  // The store belongs to the module and outlives a test, so an active view would otherwise carry
  // over to the next one.
  useActiveIssueViewStore.setState({ active: {} })
  for (const key of [listKey, issueViewKeys.everywhere('ws')]) cache.setQueryData(key, [view('a')])
})

it('every list has the answer of a write before it is read again', async () => {
  useFakeApi({
    createIssueView: async () => view('b'),
    updateIssueView: async () => view('a', { name: 'new', revision: 2 }),
    deleteIssueView: async () => {},
  })
  // This list is cached but empty, so a view written to the wrong scope would show up in it.
  const mine = issueViewKeys.list('ws', MY_VIEW_SCOPE)
  cache.setQueryData(mine, [])
  const create = await runHook(cache, () => useCreateIssueView('ws'))
  await create.current.mutateAsync(view('b'))
  const update = await runHook(cache, () => useUpdateIssueView('ws'))
  await update.current.mutateAsync({ id: 'a', name: 'new', expected_revision: 1 })
  // The new view is appended and the changed one keeps its place, both in the list of its scope
  // and in the one across scopes.
  for (const key of [listKey, issueViewKeys.everywhere('ws')]) expect(held(key)).toEqual(['new 2', 'b 1'])
  // The views have the workspace scope, so the personal list stays empty. The project's list was
  // never read, and a write must not create it, because it would look complete.
  expect([held(mine), held(issueViewKeys.list('ws', { scope_type: 'project', scope_id: 'p' }))]).toEqual([
    [],
    undefined,
  ])
  const remove = await runHook(cache, () => useDeleteIssueView('ws'))
  await remove.current.mutateAsync('a')
  // The view leaves the list at once, and the list is also marked as outdated so that it is read
  // again.
  expect([held(listKey), cache.getQueryState(listKey)?.isInvalidated]).toEqual([['b 1'], true])
})

it('quick changes of a view reach the server one after another, and conflict only with those of others', async () => {
  // The fake server's current revision. A request that expects another one is refused, and each
  // accepted one raises it by one.
  let revision = 1
  const sent: unknown[] = []
  useFakeApi({
    async updateIssueView(id: string, { expected_revision, ...change }: { expected_revision: number }) {
      sent.push(change)
      await Promise.resolve()
      if (expected_revision !== revision) throw new ApiError('Changed', 409, 'Conflict')
      return view(id, { revision: ++revision })
    },
  })
  // Two instances of the hook, as when two components change the same view. They have to share
  // their order and the latest revision.
  const inHeader = await runHook(cache, () => useUpdateIssueView('ws'))
  const inSidebar = await runHook(cache, () => useUpdateIssueView('ws'))
  const change = (fields: Partial<IssueView>, update = inHeader) =>
    update.current.mutateAsync({ id: 'a', expected_revision: 1, ...fields })
  // All three pass revision 1, but the server is at 1, 2 and 3 when they arrive. They succeed only
  // if each waits for the one before and sends the revision from its answer.
  await Promise.all([change({ name: 'new' }), change({ query: {} }, inSidebar), change({ visibility: 'workspace' })])
  expect(sent).toEqual([{ name: 'new' }, { query: {} }, { visibility: 'workspace' }])
  // Stands for a change by someone else: the server moves from 4 to 5, a revision that no answer
  // has told this window about, so the next change conflicts.
  revision++
  await expect(change({ name: 'newer' })).rejects.toThrow('Changed')
})

it('a view is missing only once its list has been read without it', async () => {
  // Each read replaces `answer` with its own resolver, so the test decides when the latest read
  // ends.
  let answer: (views: IssueView[]) => void = () => {}
  useFakeApi({ listIssueViews: () => new Promise<IssueView[]>((resolve) => (answer = resolve)) })
  // Drops the lists set before each test, since the hook would otherwise find one already loaded.
  cache.removeQueries()
  const active = await runHook(cache, () => useActiveIssueView('ws', WORKSPACE_SCOPE))
  active.current.setActive('a')
  const state = () => [active.current.activeView?.id, active.current.missing]
  await expect.poll(() => active.current.activeViewId).toBe('a')
  // The id is known but its list isn't, so there is no view yet and it doesn't count as missing.
  expect(state()).toEqual([undefined, false])
  answer([view('a')])
  await expect.poll(state).toEqual(['a', false])
  refresh(cache, listKey)
  // Waits until the second read has begun. Before that, `answer` would still belong to the first
  // one, and calling it again would do nothing.
  await expect.poll(() => cache.isFetching()).toBe(1)
  // The older list still serves during the refetch.
  expect(state()).toEqual(['a', false])
  answer([])
  await expect.poll(state).toEqual([undefined, true])
  // The list is still empty here, so a built-in view must be found without it.
  active.current.setActive('working')
  await expect.poll(state).toEqual(['working', false])
  // In the personal scope the same id is stored but gives no view.
  const mine = await runHook(cache, () => useActiveIssueView('ws', MY_VIEW_SCOPE))
  mine.current.setActive('working')
  await expect.poll(() => mine.current.activeViewId).toBe('working')
  expect(mine.current.activeView).toBeNull()
})

it('people manage their own views, and admins the shared ones too', () => {
  const may = (visibility: string, userId: string | null, role: 'admin' | 'member') =>
    canManageIssueView({ owner_id: 'ann', visibility }, userId, role)
  // Owning a view is enough for a member, and being an admin is enough for a shared view of
  // someone else.
  expect([may('private', 'ann', 'member'), may('workspace', 'ben', 'admin')]).toEqual([true, true])
  // An admin can't manage another person's private view, nor a member a shared one. Without a user
  // id, even the admin role isn't enough.
  expect([may('private', 'ben', 'admin'), may('workspace', 'ben', 'member'), may('workspace', null, 'admin')]).toEqual([
    false,
    false,
    false,
  ])
})
