/*
 * Runs the hooks that turn a URL segment into an issue against a real query cache, with only the
 * API's getIssue replaced. Each test sets what getIssue answers, renders a hook and polls its
 * result, because answers arrive asynchronously. The number of getIssue calls matters as much as
 * the results, since it shows when the cache was enough. Later tests change the answer and refetch
 * the UUID's entry, to see how an issue that is already open reacts to failures.
 */
import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { ApiError } from '../../api/api-error.ts'
import { ApiClient, setApiInstance } from '../../api/client.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import { issueKeys } from '../keys.ts'
import { useIssueRouteRef } from './cached-issue.ts'
import { isIssueUuid, issueRouteRef } from './issue-ref.ts'
import { useCanonicalIssue } from './use-canonical-issue.ts'
import { useIssue } from './use-issue.ts'

const uuid = '0b8f9c1e-1111-4222-8333-abcdefabcdef'
const issue = { id: uuid, identifier: 'QRV-7', title: 'Wings' }

/** The server's responses, one for each request. */
const getIssue = vi.fn<(key: string) => Promise<unknown>>()
let cache: QueryClient
// A new cache for each test keeps issues from leaking into the next one, which would change the
// number of requests. The reset also drops earlier calls and answers of the mock.
beforeEach(() => {
  getIssue.mockReset().mockResolvedValue(issue)
  setApiInstance({ getIssue } as unknown as ApiClient)
  cache = createQueryClient()
  // Without retries, a rejected request reaches the hook at once. The other defaults are spread
  // in, because setDefaultOptions replaces the whole object.
  cache.setDefaultOptions({ queries: { ...cache.getDefaultOptions().queries, retry: false } })
})

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={cache}>{children}</QueryClientProvider>
)
const open = async (routeId: string) => {
  const { result } = await renderHook(() => useCanonicalIssue('ws', routeId), { wrapper })
  return result
}

// The pattern ignores case and is anchored at both ends, so one extra digit is enough to fail.
it.each([
  [uuid, true],
  [uuid.toUpperCase(), true],
  [`${uuid}0`, false],
  ['QRV-123', false],
])('%s is a UUID: %s', (value, expected) => expect(isIssueUuid(value)).toBe(expected))

it('an identifier costs one request, whose answer is kept under both names', async () => {
  const result = await open('QRV-7')
  // This is the state of the first render, before the request is answered: the UUID behind the
  // identifier isn't known yet.
  expect(result.current).toMatchObject({ isResolving: true, canonicalId: undefined })
  await expect
    .poll(() => result.current)
    .toMatchObject({ canonicalId: uuid, issue, hasLoaded: true, isResolving: false })
  // The UUID's entry is filled from the answer to the identifier. A second call with the UUID here
  // would mean that the issue was fetched twice.
  expect(getIssue.mock.calls.map(([key]) => key)).toEqual(['QRV-7'])
  expect(cache.getQueryData(issueKeys.detail('ws', uuid))).toEqual(issue)
})

it('an issue that is cached under its UUID is found by its identifier at once, and the other way round', async () => {
  // This hook's query is disabled, so it shows the UUID until another reader fills the entry, and
  // then changes to the identifier.
  const reference = await renderHook(() => useIssueRouteRef('ws', uuid), { wrapper })
  expect(reference.result.current).toBe(uuid)
  const byUuid = await open(uuid)
  // A UUID in the URL is already the canonical id, so there is nothing to resolve even while the
  // issue itself is loading.
  expect(byUuid.current.isResolving).toBe(false)
  await expect.poll(() => byUuid.current.issue).toEqual(issue)
  await expect.poll(() => reference.result.current).toBe(issueRouteRef(issue))
  // Makes sure that no entry exists under the identifier, so the issue can only be found through
  // its UUID's entry.
  cache.removeQueries({ queryKey: issueKeys.detail('ws', 'QRV-7') })
  const byIdentifier = await open('QRV-7')
  expect(byIdentifier.current).toMatchObject({ canonicalId: uuid, issue })
  // The single request is the one made by opening the UUID.
  expect(getIssue).toHaveBeenCalledTimes(1)
})

it('an issue that may not be seen is unavailable, not broken', async () => {
  getIssue.mockRejectedValue(new ApiError('gone', 404, 'Not Found'))
  const result = await open('QRV-7')
  await expect.poll(() => result.current).toMatchObject({ notFound: true, loadFailed: false, isResolving: false })
})

// Only 403 and 404 take away an issue that is already shown. After a 502 or a network error the
// loaded copy stays, and loadFailed stays false in all four cases.
it.each([
  { failure: new ApiError('not yours', 403, 'Forbidden'), notFound: true },
  { failure: new ApiError('gone', 404, 'Not Found'), notFound: true },
  { failure: new ApiError('restarting', 502, 'Bad Gateway'), notFound: false },
  { failure: new TypeError('Failed to fetch'), notFound: false },
])('an open issue is unavailable: $notFound, after "$failure.message"', async ({ failure, notFound }) => {
  const result = await open('QRV-7')
  await expect.poll(() => result.current).toMatchObject({ issue, notFound: false })
  // Refetches the UUID's entry, because the open issue is read from there even though the URL has
  // the identifier.
  const refetch = () => cache.refetchQueries({ queryKey: issueKeys.detail('ws', uuid) })
  getIssue.mockRejectedValue(failure)
  await refetch()
  await expect.poll(() => result.current).toMatchObject({ notFound, loadFailed: false })
  getIssue.mockResolvedValue(issue)
  await refetch()
  await expect.poll(() => result.current).toMatchObject({ issue, notFound: false })
})

it('an issue outside its page disappears with the access to it, and returns', async () => {
  const { result } = await renderHook(() => useIssue('ws', uuid), { wrapper })
  await expect.poll(() => result.current).toEqual(issue)
  const refetch = () => cache.refetchQueries({ queryKey: issueKeys.detail('ws', uuid) })
  getIssue.mockRejectedValue(new TypeError('Failed to fetch'))
  await refetch()
  // A network error leaves the issue in place, while the 404 below removes it.
  expect(result.current).toEqual(issue)
  getIssue.mockRejectedValue(new ApiError('gone', 404, 'Not Found'))
  await refetch()
  await expect.poll(() => result.current).toBeUndefined()
  getIssue.mockResolvedValue(issue)
  await refetch()
  await expect.poll(() => result.current).toEqual(issue)
})

it('a failed read can be tried again, once at a time', async () => {
  // Only the first request fails.
  getIssue.mockRejectedValueOnce(new ApiError('down', 500, 'Server Error'))
  const result = await open('QRV-7')
  await expect.poll(() => result.current.loadFailed).toBe(true)
  // A promise that the test resolves itself keeps the retry pending, so that the state during it
  // can be checked.
  const answer = Promise.withResolvers<unknown>()
  getIssue.mockReturnValue(answer.promise)
  result.current.retry()
  // The second call comes while the first is still running and must not send another request. The
  // total is therefore two: the failed one and one retry.
  result.current.retry()
  // The failure stays visible during the retry, with isRetrying set beside it, and isResolving
  // doesn't return to true.
  await expect.poll(() => result.current).toMatchObject({ loadFailed: true, isRetrying: true, isResolving: false })
  expect(getIssue).toHaveBeenCalledTimes(2)
  answer.resolve(issue)
  await expect.poll(() => result.current).toMatchObject({ loadFailed: false, isRetrying: false, issue })
})
