import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useRecentContextStore } from '@quorvel/core/chat/recent-context-store.ts'
import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
import { parseCurrentContextRoute, useChatContextItems } from './use-chat-context-items.ts'

it.each([
  ['/acme/issues/LRK-1', { type: 'issue', id: 'LRK-1' }],
  ['/acme/issues/a%20b', { type: 'issue', id: 'a b' }],
  ['/acme/issues/50%', undefined],
  ['/acme/issues/LRK-1/', undefined],
  ['/acme/issues/LRK-1/deliverables', undefined],
  ['/acme/projects/p', { type: 'project', id: 'p' }],
  ['/acme/inbox?issue=i%2F1', { type: 'issue', id: 'i/1' }],
  ['/acme/inbox?issue=', undefined],
  ['/acme/issues', undefined],
  ['/acme/constructor/i', undefined],
])('reads what %s shows', (address, route) => {
  const [pathname = '', query] = address.split('?')
  expect(parseCurrentContextRoute(pathname, new URLSearchParams(query))).toEqual(route)
})

beforeEach(() => localStorage.clear())

it('offers the current page first, then recent visits that the user can see, as they are now, each once', async () => {
  const issues = ['shown', 'visited'].map((id) => makeIssue({ id, identifier: id, title: `Title of ${id}` }))
  useFakeApi({
    getIssue: async (key: string) => {
      const issue = issues.find(({ id }) => id === key)
      if (key === 'private') throw new ApiError('You cannot see it', 404, 'Not Found')
      if (!issue) throw new TypeError('Failed to fetch')
      return issue
    },
  })
  const { recordVisit } = useRecentContextStore.getState()
  recordVisit('elsewhere', { type: 'issue', id: 'other', label: 'Of another workspace' })
  recordVisit('ws', { type: 'issue', id: 'private', label: 'LRK-8', subtitle: 'Secret' })
  recordVisit('ws', { type: 'issue', id: 'offline', label: 'LRK-9', subtitle: 'As it was' })
  for (const id of ['visited', 'shown']) recordVisit('ws', { type: 'issue', id, label: 'Old' })
  const navigation = stillNavigation({ pathname: '/acme/issues/shown' })
  const client = testCache()
  const { result } = await renderHook(() => useChatContextItems('ws'), {
    wrapper: ({ children }) => (
      <WindowProviders client={client} navigation={navigation} slug="acme">
        {children}
      </WindowProviders>
    ),
  })
  await vi.waitFor(() =>
    expect(result.current.map(({ group, label, description }) => [group, label, description])).toEqual([
      ['current', 'shown', 'Title of shown'],
      ['recent', 'visited', 'Title of visited'],
      ['recent', 'LRK-9', 'As it was'],
    ]),
  )
})
