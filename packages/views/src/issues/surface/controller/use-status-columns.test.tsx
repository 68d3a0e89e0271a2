import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useStatusColumns } from './use-status-columns.ts'

const parked = { key: 'parked', category: 'started', archived_at: '2026-01-01' }
const catalog = {
  statuses: [parked],
  entryOf: () => parked,
  isLoaded: true,
  isError: false,
} as unknown as IssueStatusCatalog

it.each([
  { what: 'with issues', count: 1, hiddenStatusKeys: [], isVisible: true, isListed: true },
  {
    what: 'with issues, hidden by the person',
    count: 1,
    hiddenStatusKeys: ['parked'],
    isVisible: false,
    isListed: true,
  },
  { what: 'without issues', count: 0, hiddenStatusKeys: [], isVisible: false, isListed: false },
])('an archived status $what', async ({ count, hiddenStatusKeys, isVisible, isListed }) => {
  const hasIssues = (key: string) => key === 'parked' && count > 0
  const filters = { statusFilters: [], negatedFilters: [], advancedFilter: null }
  const { result } = await renderHook(
    () => useStatusColumns({ wsId: 'w', projectId: undefined, catalog, hiddenStatusKeys, hasIssues, ...filters }),
    { wrapper: ({ children }) => <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider> },
  )
  expect(result.current.visibleStatuses.includes('parked')).toBe(isVisible)
  expect(result.current.columnStatuses.includes('parked')).toBe(isListed)
})
