import { InfiniteQueryObserver } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import { createQueryClient } from '../../platform/query-client.ts'
import type { IssueTableGroup, IssueTableQuery } from '../../types/issue-table.ts'
import { useFakeApi } from '../testing/fake-api.ts'
import { issueTableGroupsOptions } from './table-options.ts'

const query = (search: string): IssueTableQuery => ({
  scope: { kind: 'workspace' },
  filters: { include_sub_issues: true },
  sort: { field: 'position', direction: 'asc' },
  search,
})

it('keeps the groups while others are searched, but not after a change of the grouping', async () => {
  const listIssueTableGroups = vi.fn(async ({ group }: { group: IssueTableGroup }) => {
    await Promise.resolve()
    return { groups: [{ key: group.kind }], total: 1, next_cursor: null }
  })
  useFakeApi({ listIssueTableGroups } as never)
  const options = (kind: 'assignee' | 'project', search: string) =>
    issueTableGroupsOptions('ws', query(search), { kind })
  const groups = new InfiniteQueryObserver(createQueryClient(), options('assignee', ''))
  const stop = groups.subscribe(() => {})
  const keys = () => groups.getCurrentResult().data?.pages.flatMap((page) => page.groups.map(({ key }) => key))
  await vi.waitFor(() => expect(keys()).toEqual(['assignee']))

  groups.setOptions(options('assignee', 'sync'))
  expect(keys()).toEqual(['assignee'])
  groups.setOptions(options('project', 'sync'))
  expect(keys()).toBeUndefined()
  await vi.waitFor(() => expect(keys()).toEqual(['project']))
  stop()
})
