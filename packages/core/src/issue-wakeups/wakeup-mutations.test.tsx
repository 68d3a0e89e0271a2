import { InfiniteQueryObserver, QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { issueKeys } from '../issues/keys.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { useDisableWorkspaceWakeups } from './wakeup-mutations.ts'
import { workspaceWakeupsInfiniteOptions } from './wakeup-lists.ts'

it('switches off what it can, tells the rest, and ends when the list shows it', async () => {
  const enabled = new Set(['a', 'b', 'c'])
  const listWorkspaceWakeups = vi.fn(async ({ offset }: { offset: number }) => ({
    items: [...enabled].slice(offset, offset + 2).map((id) => ({ id })),
    total: enabled.size,
  }))
  useFakeApi({
    listWorkspaceWakeups,
    async disableIssueWakeup(_issueId: string, id: string) {
      if (id === 'b') throw new Error('Refused')
      enabled.delete(id)
    },
  })
  const cache = createQueryClient()
  const filters = { scope: 'all', kind: '', source: '', search: '', agent_id: '', limit: 2 }
  const list = workspaceWakeupsInfiniteOptions('ws', filters)
  const stop = new InfiniteQueryObserver(cache, list).subscribe(() => {})
  const shown = () => cache.getQueryData(list.queryKey)?.pages.flatMap(({ items }) => items.map(({ id }) => id))
  cache.setQueryData(issueKeys.tasks('i'), [])
  await vi.waitFor(() => expect(shown()).toEqual(['a', 'b']))

  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  )
  const { result } = await renderHook(() => useDisableWorkspaceWakeups('ws'), { wrapper })
  const rows = ['a', 'b', 'c'].map((id) => ({ id, issue_id: 'i' }))
  expect(await result.current.mutateAsync(rows)).toEqual({ failed: ['b'], succeeded: 2 })
  expect(shown()).toEqual(['b'])
  expect(cache.getQueryState(issueKeys.tasks('i'))?.isInvalidated).toBe(true)
  stop()
  cache.clear()
})
