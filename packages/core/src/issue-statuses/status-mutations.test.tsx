/*
 * Runs the status mutations against a fake API and a cache filled by hand, then reads the cached
 * list to see what each one wrote. Reordering writes before the server answers and is undone on
 * failure, whereas creating and archiving write only after success. The last test also covers how
 * the count of issues is read from a refusal.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { IssueStatus } from '../types/issue.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { issueStatusArchiveConflictCount } from './archive-conflict.ts'
import { issueStatusKeys } from './keys.ts'
import type { IssueStatusList } from './status-list.ts'
import { useArchiveIssueStatus, useCreateIssueStatus, useReorderIssueStatuses } from './status-mutations.ts'

const status = (id: string, position: number, fields: Partial<IssueStatus> = {}): IssueStatus => ({
  id,
  key: id,
  name: id,
  category: 'started',
  is_system: false,
  position,
  ...fields,
})

let cache: QueryClient
// The mutations take the workspace from the current one, so its id must match the "ws" in the
// list's key, or they would write to another entry.
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  const statuses = [status('a', 1), status('b', 2), status('c', 3), status('done', 1, { category: 'done' })]
  cache.setQueryData<IssueStatusList>(issueStatusKeys.list('ws'), { statuses, total: 4 })
})
const list = () => cache.getQueryData<IssueStatusList>(issueStatusKeys.list('ws'))
/**
 * Joins id and position, so that "c1" shows both the place in the list and the stored position.
 */
const order = () => list()?.statuses.map(({ id, position }) => `${id}${position}`)

it('shows a new order at once, and the old one when the server refuses it', async () => {
  // Stays open until the test rejects it, which leaves time to see the optimistic order.
  const answer = Promise.withResolvers<never>()
  const asked: unknown[] = []
  useFakeApi({
    reorderIssueStatuses: (...request: unknown[]) => {
      asked.push(request)
      return answer.promise
    },
  })
  const reorder = await runHook(cache, useReorderIssueStatuses)
  reorder.current.mutate({ category: 'started', ordered: [{ id: 'c' }, { id: 'a' }, { id: 'b' }] })
  // Positions are counted from 1 in the order passed. "done" isn't among them, so it keeps its
  // position, and its category keeps it last.
  await expect.poll(order).toEqual(['c1', 'a2', 'b3', 'done1'])
  expect(asked).toEqual([['started', ['c', 'a', 'b'], true]])
  answer.reject(new Error('refused'))
  // The failed write is undone, which restores the positions as well as the order.
  await expect.poll(order).toEqual(['a1', 'b2', 'c3', 'done1'])
})

it('lists a new status once, in its place, though its event came first', async () => {
  // Position 2.5 belongs between "b" and "c", so appending the entry without sorting would fail
  // the test.
  useFakeApi({ createIssueStatus: () => Promise.resolve(status('qa', 2.5)) })
  const create = await runHook(cache, useCreateIssueStatus)
  await create.current.mutateAsync({ name: 'QA', category: 'started' })
  // The same id arrives a second time, as it does when an event and a response both deliver it.
  // The insert then leaves the list alone, and the total stays at 5 instead of reaching 6.
  await create.current.mutateAsync({ name: 'QA', category: 'started' })
  expect([order(), list()?.total]).toEqual([['a1', 'b2', 'qa2.5', 'c3', 'done1'], 5])
})

it('archives a status once the server has agreed, and says how many issues still have it', async () => {
  const refusal = new ApiError('in use', 409, 'Conflict', { code: 'issue_status_in_use', issue_count: 12 })
  // The first call is refused and the second succeeds. The answer has position 9 while the cache
  // has 1, which reveals whether more than `archived_at` was copied.
  const answers = [Promise.reject(refusal), Promise.resolve(status('a', 9, { archived_at: '2026-01-01' }))]
  useFakeApi({ archiveIssueStatus: () => answers.shift() })
  const archive = await runHook(cache, useArchiveIssueStatus)
  await expect(archive.current.mutateAsync('a')).rejects.toBe(refusal)
  expect(list()?.statuses[0]?.archived_at).toBeUndefined()
  await archive.current.mutateAsync('a')
  // Only `archived_at` is copied, because the response's other fields may be older than the cached ones.
  expect(list()?.statuses[0]).toEqual(status('a', 1, { archived_at: '2026-01-01' }))

  // All of these come with status 409, yet none gives a count: 0 isn't positive, the second has
  // another code, and null isn't an object. The plain error added below has no status at all.
  const others = [{ code: 'issue_status_in_use', issue_count: 0 }, { code: 'other', issue_count: 2 }, null]
  const counts = [refusal, ...others.map((body) => new ApiError('', 409, '', body)), new Error('offline')]
  expect(counts.map(issueStatusArchiveConflictCount)).toEqual([12, null, null, null, null])
})
