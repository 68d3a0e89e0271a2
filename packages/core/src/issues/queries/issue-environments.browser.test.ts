/*
 * Checks with fake timers that an observed query asks for environments again soon while an action
 * is pending, and much later once it is done.
 */
import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createQueryClient } from '../../platform/query-client.ts'
import { useFakeApi } from '../testing/fake-api.ts'
import { issueEnvironmentsOptions } from './issue-environments.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('environments are asked for often while one of them changes', async () => {
  const listIssueEnvironments = vi.fn(async () => {
    const status = listIssueEnvironments.mock.calls.length === 1 ? 'pending' : 'done'
    return { environments: [{ pending_action: { status } }], pending_starts: [] }
  })
  useFakeApi({ listIssueEnvironments })
  const cache = createQueryClient()
  const stop = new QueryObserver(cache, issueEnvironmentsOptions('ws', 'i')).subscribe(() => {})
  // The waits add up. The first answer is pending, so the second request comes at 5000 ms. That
  // one says done, so the third is due 60,000 ms later: not yet at 55,100, but before 70,100.
  for (const [after, times] of [
    [5100, 2],
    [50_000, 2],
    [15_000, 3],
  ] as const) {
    await vi.advanceTimersByTimeAsync(after)
    expect(listIssueEnvironments).toHaveBeenCalledTimes(times)
  }
  stop()
  cache.clear()
})
