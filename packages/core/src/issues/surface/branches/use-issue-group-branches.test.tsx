import { QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { createQueryClient } from '../../../platform/query-client.ts'
import type { IssueTableQuery } from '../../../types/issue-table.ts'
import { runMutation } from '../../../cache/run-mutation.ts'
import { updateIssueOptions } from '../../mutations/update-issue.ts'
import { makeIssue, useFakeApi } from '../../testing/fake-api.ts'
import { useIssueGroupBranches } from './use-issue-group-branches.ts'

const query: IssueTableQuery = {
  scope: { kind: 'workspace' },
  filters: { include_sub_issues: true },
  sort: { field: 'position', direction: 'asc' },
}
const group = { kind: 'assignee' } as const
const key = 'assignee:member:ada'

async function readGroups() {
  const cache = createQueryClient()
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  )
  const hook = await renderHook(() => useIssueGroupBranches({ wsId: 'ws', query, group, enabled: true }), {
    wrapper,
  })
  return { cache, ...hook }
}

it('says that a group has more issues until its first page has arrived', async () => {
  const rows = Promise.withResolvers<unknown>()
  const value = { kind: 'assignee', actor: { type: 'member', id: 'ada' } }
  useFakeApi({
    listIssueTableGroups: async () => ({ groups: [{ key, count: 1, value }], total: 1, next_cursor: null }),
    listIssueTableRows: vi.fn(() => rows.promise),
  })
  const { result, act } = await readGroups()
  const page = () => result.current.pagination.get(key)
  await expect.poll(page).toMatchObject({ hasMore: true, isLoading: false })
  await act(() => page()!.loadMore())
  await expect.poll(page).toMatchObject({ hasMore: true, isLoading: true, loaded: 0 })

  const issue = makeIssue({ assignee_type: 'member', assignee_id: 'ada' })
  rows.resolve({ rows: [{ issue, direct_child_count: 0 }], total: 1, next_cursor: null, query_fingerprint: 'f' })
  await expect.poll(page).toMatchObject({ hasMore: false, isLoading: false, loaded: 1 })
})

it('loads a group that the server has counted as empty once an issue is moved there', async () => {
  const issue = makeIssue({ assignee_type: 'member', assignee_id: 'ada' })
  const groups = ['ada', 'ben'].map((id) => ({
    key: `assignee:member:${id}`,
    count: id === 'ada' ? 1 : 0,
    value: { kind: 'assignee', actor: { type: 'member', id } },
  }))
  useFakeApi({
    listIssueTableGroups: async () => ({ groups, total: 1, next_cursor: null }),
    listIssueTableRows: async () => ({
      rows: [{ issue, direct_child_count: 0 }],
      total: 1,
      next_cursor: null,
      query_fingerprint: 'f',
    }),
    updateIssue: () => new Promise(() => {}),
  })
  const { cache, result, act } = await readGroups()
  const pageOf = (id: string) => result.current.pagination.get(`assignee:member:${id}`)
  await expect.poll(() => pageOf('ben')).toMatchObject({ hasMore: false, loaded: 0 })
  await act(() => pageOf('ada')!.loadMore())
  await expect.poll(() => pageOf('ada')).toMatchObject({ loaded: 1 })
  void runMutation(cache, updateIssueOptions(cache, 'ws'), { id: issue.id, assignee_id: 'ben' })
  await expect.poll(() => pageOf('ben')).toMatchObject({ hasMore: true, loaded: 1 })
})
