/*
 * Runs the issue queries against a fake API and checks both what they request and what they make
 * of the answers: offsets, limits, batches, the workspace asked, and failures. The tests that read
 * data install fake endpoints first, and several of these record their calls for a later
 * comparison. A new query client for each test keeps cached entries from carrying over. The
 * workflow tests at the end need no API, as they pass built workflows straight to the functions.
 */
import type { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { IssueWorkflow } from '../../api/endpoints/workflows.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import type { IssueTablePageRequest, IssueTableQuery } from '../../types/issue-table.ts'
import type { Issue, IssueStatusCategory } from '../../types/issue.ts'
import { getBucket } from '../cache/buckets.ts'
import { issueKeys } from '../keys.ts'
import { exportTableIssues } from '../surface/export-table-issues.ts'
import { makeIssue, useFakeApi } from '../testing/fake-api.ts'
import { fetchFirstPages } from './issue-lists.ts'
import { issueCommentThreadOptions } from './issue-side-records.ts'
import { issueViewEverywhereOptions } from './issue-views.ts'
import { fetchProjectGanttIssues } from './project-gantt.ts'
import { listSidebarTableIssues } from './sidebar-issues.ts'
import { fetchAndHydrateChildrenByParents } from './sub-issues.ts'
import { sharedWorkflowStatusKeys, workflowNextStatus } from './workflow-statuses.ts'

const WS = 'ws'
let cache: QueryClient
beforeEach(() => {
  cache = createQueryClient()
})
afterEach(() => cache.clear())

/**
 * `from` shifts the ids, so that pages at different offsets hold different issues: `issues(2,
 * 100)` gives i100 and i101.
 */
const issues = (count: number, from = 0) => Array.from({ length: count }, (_, n) => makeIssue({ id: `i${from + n}` }))

it('the first page files each issue, also one whose status nobody knows', async () => {
  useFakeApi({ listIssues: async () => ({ issues: [...issues(2), makeIssue({ status: 'ours' })], total: 3 }) })
  const list = await fetchFirstPages()
  // The empty objects compare no fields, but the array must still have exactly three entries.
  expect(getBucket(list, 'unstarted')).toMatchObject({ total: 3, issues: [{}, {}, {}] })
})

// Reading ends at a short page or when the total is reached. With 130 issues, the second page has
// 30. In the last row the first page is full but 999 isn't reached, so a second request follows,
// and its empty page ends the loop.
it.each([
  { scheduled: 100, total: 100, offsets: [0] },
  { scheduled: 130, total: 130, offsets: [0, 100] },
  { scheduled: 100, total: 999, offsets: [0, 100] },
])('a chart of $scheduled issues of $total is read at $offsets', async ({ scheduled, total, offsets }) => {
  const asked: (number | undefined)[] = []
  useFakeApi({
    async listIssues({ offset = 0 }: { offset?: number }) {
      asked.push(offset)
      return { issues: issues(Math.min(100, scheduled - offset), offset), total }
    },
  })
  expect(await fetchProjectGanttIssues('p')).toHaveLength(scheduled)
  expect(asked).toEqual(offsets)
})

// `cursors` lists the `next_cursor` of successive answers. With a limit of 110, the second request
// asks for just the missing 10 and reading stops, although cursor "c" offers more. When "b" comes
// back twice, reading stops after two pages instead of going round in circles.
it.each([
  { when: 'there are enough', limit: 110, cursors: ['b', 'c', 'd'], pages: [100, 10] },
  { when: 'the server repeats itself', limit: 500, cursors: ['b', 'b', 'b'], pages: [100, 100] },
  { when: 'there are no more', limit: 500, cursors: [null], pages: [100] },
])('a sidebar list ends when $when', async ({ limit, cursors, pages }) => {
  const asked: number[] = []
  useFakeApi({
    async listIssueTableRows({ page }: IssueTablePageRequest) {
      asked.push(page.limit)
      const rows = issues(page.limit).map((issue) => ({ issue, direct_child_count: 0 }))
      return { rows, total: 800, next_cursor: cursors[asked.length - 1] }
    },
  })
  const list = await listSidebarTableIssues({} as IssueTableQuery, limit)
  expect(asked).toEqual(pages)
  // The fake starts at i0 again on each page, so this length counts rows, not distinct ids.
  expect(list).toMatchObject({ total: 800, issues: { length: pages.reduce((a, b) => a + b) } })
})

it.each([
  { what: 'a chart', read: () => fetchProjectGanttIssues('p') },
  { what: 'a sidebar list', read: () => listSidebarTableIssues({} as IssueTableQuery, 500) },
  { what: 'an export', read: () => exportTableIssues({} as IssueTableQuery) },
  { what: 'saved views', read: () => cache.query({ ...issueViewEverywhereOptions('w1'), retry: false }) },
])('loads $what from one workspace, although the window switches to another one between requests', async ({ read }) => {
  // The current workspace lives outside the query client, so clearing the cache wouldn't reset it
  // for later tests.
  onTestFinished(() => setCurrentWorkspace(null, null))
  const asked = new Set<string | null>()
  let requests = 0
  // Notes the workspace that the request goes to, then switches the window to another. It returns
  // true only for the first request, and the fakes use that to give an answer that calls for a
  // second one.
  const ask = () => {
    asked.add(getRequestWorkspace().slug)
    setCurrentWorkspace('other', 'w2')
    requests += 1
    return requests === 1
  }
  useFakeApi({
    listIssues: async () => ({ issues: ask() ? issues(100) : issues(1, 100), total: 101 }),
    async listIssueTableRows() {
      const next_cursor = ask() ? 'b' : null
      const rows = [{ issue: makeIssue(), direct_child_count: 0 }]
      return { rows, total: 2, next_cursor, query_fingerprint: 'same', group_key: null, parent_id: null }
    },
    async listIssueViews() {
      // The failure sends the query for saved views into its fallback, which asks once for each of
      // two scopes, so three requests are made.
      if (ask()) throw new Error('Unknown scope')
      return []
    },
  })
  setCurrentWorkspace('acme', 'w1')
  await read()
  // With a single request the switch would come too late to matter, and the next check would prove
  // nothing.
  expect(requests).toBeGreaterThan(1)
  expect([...asked]).toEqual(['acme'])
})

it('sub-issues of many parents are read in few requests, and leave what other screens hold', async () => {
  const parents = Array.from({ length: 450 }, (_, n) => `p${n}`)
  // Answers with one child for each of the first two parents of a batch, so the keys expected
  // below show where the batches begin: p0, p200 and p400.
  const listChildrenByParents = vi.fn(async (ids: string[]) => ({
    issues: ids.slice(0, 2).map((parent_issue_id) => makeIssue({ parent_issue_id })),
  }))
  useFakeApi({ listChildrenByParents })
  const known = [makeIssue({ title: 'Known' })]
  cache.setQueryData(issueKeys.children(WS, 'p0'), known)
  const children = await fetchAndHydrateChildrenByParents(cache, WS, parents)
  expect(listChildrenByParents.mock.calls.map(([ids]) => ids.length)).toEqual([200, 200, 50])
  expect([...children.keys()]).toEqual(['p0', 'p1', 'p200', 'p201', 'p400', 'p401'])
  // The server returned a child for p0 too, but the list that was already cached stays. p400 had
  // none, so its entry is filled with the one child found.
  expect(cache.getQueryData<Issue[]>(issueKeys.children(WS, 'p0'))).toEqual(known)
  expect(cache.getQueryData<Issue[]>(issueKeys.children(WS, 'p400'))).toHaveLength(1)
})

it('a thread without the comment that was asked for is a failure', async () => {
  useFakeApi({ listComments: async () => [{ id: 'other' }] })
  const reading = cache.fetchQuery({ ...issueCommentThreadOptions('i', 'c'), retry: false })
  await expect(reading).rejects.toThrow('Comment not found in thread')
})

describe('workflows', () => {
  // Takes the status keys in step order, separated by spaces. Steps missing from `next` have no
  // explicit next status.
  const workflow = (id: string, keys: string, next: Record<string, string> = {}) =>
    ({
      id,
      is_default: id === 'default',
      steps: keys.split(' ').map((status_key) => ({ status_key, next_status_key: next[status_key] })),
    }) as IssueWorkflow
  const categoryOf = (key: string) =>
    ({ done: 'done', wont_fix: 'closed' } as Record<string, IssueStatusCategory>)[key] ?? 'started'

  // The steps blocked and wont_fix are passed over: in_progress goes to in_review, and in_review
  // to done. An explicit next status wins, even "released", which is no step of this workflow.
  // From done without one, or from a status that the workflow lacks, the result is an empty
  // string.
  it.each([
    { from: 'in_progress', to: 'in_review' },
    { from: 'done', to: '' },
    { from: 'done', next: { done: 'released' }, to: 'released' },
    { from: 'unknown', to: '' },
    { from: 'in_review', to: 'done' },
  ])('work that is finished in $from goes to "$to"', ({ from, next, to }) => {
    const flow = workflow('w', 'todo in_progress blocked in_review wont_fix done', next)
    expect(workflowNextStatus(flow, from, categoryOf)).toBe(to)
  })

  it.each([
    { of: ['a', 'b'], shared: ['todo', 'done'] },
    { of: ['a', null], shared: ['todo', 'in_progress'] },
    { of: ['unloaded'], shared: null },
    { of: [], shared: null },
  ])('issues of $of share $shared', ({ of, shared }) => {
    const flows = [
      workflow('wa', 'todo in_progress done'),
      workflow('wb', 'todo done cancelled'),
      workflow('default', 'todo in_progress'),
    ]
    const projects = ['a', 'b'].map((id) => ({ id, workflow_id: `w${id}` }))
    const keys = sharedWorkflowStatusKeys(
      flows,
      projects,
      of.map((project_id) => ({ project_id })),
    )
    // Passes null through, because spreading it would throw.
    expect(keys && [...keys]).toEqual(shared)
  })
})
