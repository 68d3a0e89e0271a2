import { InfiniteQueryObserver, type QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../../issues/testing/fake-api.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { EMPTY_INBOX_FILTERS, type InboxFilters } from '../filters/inbox-filters.ts'
import { inboxListOptions } from '../inbox-list.ts'
import { onInboxIssuesDeleted } from './appliers.ts'
import { archivedInboxPagesOptions } from './archived-inbox.ts'

let cache: QueryClient
beforeEach(() => {
  cache = createQueryClient()
})
afterEach(() => cache.clear())

it('pages through the archive, and shows the last rows until those of other filters have come', async () => {
  const answers: (() => void)[] = []
  useFakeApi({
    listArchivedInboxPage: ({ types }: InboxFilters, { cursor }: { cursor: string | null }) =>
      new Promise((resolve) => {
        const id = `${types.join()}${cursor ?? 'first'}`
        answers.push(() => resolve({ items: [{ id }], nextCursor: cursor ? null : 'second' }))
      }),
  })
  const observer = new InfiniteQueryObserver(cache, archivedInboxPagesOptions('ws', EMPTY_INBOX_FILTERS))
  const stop = observer.subscribe(() => {})
  const shown = () => observer.getCurrentResult().data?.pages.flatMap(({ items }) => items.map(({ id }) => id))
  const answer = async (expected: string[]) => {
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    answers.pop()?.()
    await vi.waitFor(() => expect(shown()).toEqual(expected))
  }
  await answer(['first'])
  void observer.fetchNextPage()
  await answer(['first', 'second'])
  expect(observer.getCurrentResult().hasNextPage).toBe(false)

  observer.setOptions(archivedInboxPagesOptions('ws', { ...EMPTY_INBOX_FILTERS, types: ['mention'] }))
  expect(shown()).toEqual(['first', 'second'])
  await answer(['mentionfirst'])
  observer.setOptions(archivedInboxPagesOptions('other', EMPTY_INBOX_FILTERS))
  expect(shown()).toBeUndefined()
  stop()
})

it.each([
  { when: 'the list was just being read', isReading: true, reads: 2 },
  { when: 'nobody was reading it', isReading: false, reads: 1 },
])('reads the list $reads times in all when issues are deleted and $when', async ({ isReading, reads }) => {
  const answers: ((items: Partial<InboxItem>[]) => void)[] = []
  const listInbox = vi.fn(() => new Promise((resolve) => answers.push(resolve)))
  useFakeApi({ listInbox })
  const observer = new QueryObserver(cache, inboxListOptions('ws'))
  const shown: unknown[] = []
  const stop = observer.subscribe(({ data }) => data && shown.push(data.map(({ id }) => id)))
  const before = [
    { id: 'n1', issue_id: 'gone' },
    { id: 'n2', issue_id: null },
  ]
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  if (!isReading) answers[0]!(before)
  await vi.waitUntil(() => isReading || shown.length > 0)
  shown.length = 0

  const deleted = onInboxIssuesDeleted(cache, 'ws', ['gone'])
  await vi.waitFor(() => expect(answers).toHaveLength(reads))
  answers[0]!(before)
  answers.at(-1)!(before.slice(1))
  await deleted
  await vi.waitFor(() => expect(shown.at(-1)).toEqual(['n2']))
  expect(shown).not.toContainEqual(['n1', 'n2'])
  expect(listInbox).toHaveBeenCalledTimes(reads)
  stop()
})
