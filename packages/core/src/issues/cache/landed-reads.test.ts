import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createQueryClient } from '../../platform/query-client.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { onIssueDeleted, onIssueUpdated } from '../realtime/appliers.ts'
import { onIssueMetadataChanged } from '../realtime/facet-appliers.ts'
import { makeIssue } from '../testing/fake-api.ts'
import { bucketIssues, flattenIssueBuckets, type BucketedIssueList } from './buckets.ts'
import { forgetRevisions } from './revisions.ts'

const WS = 'ws'
const detail = issueKeys.detail(WS, 'a')
const list = issueKeys.listSorted(WS)
const issueAt = (revision: number) => makeIssue({ id: 'a', title: `Title ${revision}`, revision })

let cache: QueryClient
beforeEach(() => {
  vi.useFakeTimers()
  cache = createQueryClient()
})
afterEach(() => {
  cache.clear()
  vi.useRealTimers()
})

/** Each response takes 100 ms, and has the state from when the request was sent. */
function show<T>(queryKey: readonly unknown[], answers: T[]) {
  const read = vi.fn(async () => {
    const answer = answers.length > 1 ? answers.shift() : answers[0]
    await new Promise((resolve) => setTimeout(resolve, 100))
    return answer
  })
  new QueryObserver(cache, { queryKey, queryFn: read }).subscribe(() => {})
  return read
}
const shown = () => cache.getQueryData<Issue>(detail)?.title

it.each([
  { when: 'shows the issue already', held: 4, server: [5, 6], titles: [6, 6, 6], reads: 2 },
  { when: 'shows it for the first time', held: undefined, server: [5, 6], titles: [undefined, 5, 6], reads: 2 },
  { when: 'has a server that stays behind', held: 4, server: [5], titles: [6, 6, 6], reads: 2 },
])('an answer that an event has overtaken takes nothing back when the page $when', async (page) => {
  if (page.held) {
    cache.setQueryData(detail, issueAt(page.held))
    void cache.invalidateQueries({ queryKey: detail })
  }
  const read = show(detail, page.server.map(issueAt))
  await vi.advanceTimersByTimeAsync(50)
  onIssueUpdated(cache, WS, { id: 'a', title: 'Title 6', revision: 6 })
  const titles = [shown()]
  await vi.advanceTimersByTimeAsync(60)
  titles.push(shown())
  await vi.advanceTimersByTimeAsync(10_000)
  titles.push(shown())
  expect(titles).toEqual(page.titles.map((revision) => revision && `Title ${revision}`))
  expect(read).toHaveBeenCalledTimes(page.reads)
})

it('an issue that was deleted while its list was read does not come back', async () => {
  show(list, [bucketIssues([issueAt(1), makeIssue({ id: 'b' })])])
  await vi.advanceTimersByTimeAsync(50)
  onIssueDeleted(cache, WS, 'a')
  await vi.advanceTimersByTimeAsync(60)
  expect(flattenIssueBuckets(cache.getQueryData<BucketedIssueList>(list)!).map(({ id }) => id)).toEqual(['b'])
})

it('shows what a restored backup has, although its revisions are lower', async () => {
  show(detail, [issueAt(6), issueAt(4)])
  await vi.advanceTimersByTimeAsync(110)
  onIssueMetadataChanged(cache, WS, 'a', { size: 'big' }, 7)
  forgetRevisions(cache)
  void cache.invalidateQueries({ queryKey: detail })
  await vi.advanceTimersByTimeAsync(110)
  expect(shown()).toBe('Title 4')
  onIssueMetadataChanged(cache, WS, 'a', { size: 'small' }, 5)
  expect(cache.getQueryData<Issue>(detail)?.metadata).toEqual({ size: 'small' })
})
