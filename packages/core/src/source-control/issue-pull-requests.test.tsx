/*
 * Tests what linking and unlinking a pull request do to the query cache. The fake API answers the
 * unlink with a new list and the link with nothing, which covers both ways a write can update the
 * issue's entry.
 */
import { expect, it } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { githubKeys, useLinkIssuePullRequest, useUnlinkIssuePullRequest } from './issue-pull-requests.ts'

it('shows what a write answers, and reads the list again when the answer says nothing', async () => {
  const cache = createTestCache()
  const key = githubKeys.pullRequests('i')
  cache.setQueryData(key, { pull_requests: [{ id: 'p' }], auto_complete: null })
  // Two workspaces are filled because a write must mark the summaries of both as stale, not just
  // those of one.
  for (const ws of ['ws', 'other']) cache.setQueryData(githubKeys.summaries(ws), {})
  const isStale = (of: readonly unknown[]) => cache.getQueryState(of)?.isInvalidated
  const unlinked = { pull_requests: [], auto_complete: null }
  useFakeApi({
    unlinkIssuePullRequest: () => Promise.resolve(unlinked),
    linkIssuePullRequest: () => Promise.resolve(undefined),
  })

  const unlink = await runHook(cache, () => useUnlinkIssuePullRequest('i'))
  await unlink.current.mutateAsync('p')
  expect([cache.getQueryData(key), isStale(key)]).toEqual([unlinked, false])
  expect(['ws', 'other'].map((ws) => isStale(githubKeys.summaries(ws)))).toEqual([true, true])

  const link = await runHook(cache, () => useLinkIssuePullRequest('i'))
  await link.current.mutateAsync({ pull_request_id: 'p' })
  // The list from the unlink is still held, now marked as stale: an empty answer must not
  // overwrite it.
  expect([cache.getQueryData(key), isStale(key)]).toEqual([unlinked, true])
})
