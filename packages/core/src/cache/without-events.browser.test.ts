/*
 * Runs `withoutEvents` on a mounted query and fires focus events at a real browser window, once
 * with data younger than its `staleTime` of 5000 ms and once with older data.
 */
import { QueryObserver } from '@tanstack/react-query'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createQueryClient } from '../platform/query-client.ts'
import { withoutEvents } from './without-events.ts'

it('refetches data without events when its window gets the focus, unless it is new', async () => {
  const client = createQueryClient()
  client.mount()
  const queryFn = vi.fn(async () => 'new')
  const queryKey = ['accounts']
  client.setQueryData(queryKey, 'old', { updatedAt: Date.now() - 2000 })
  const stop = new QueryObserver(client, { queryKey, queryFn, ...withoutEvents }).subscribe(() => {})
  onTestFinished(() => (stop(), client.unmount()))

  window.dispatchEvent(new Event('focus'))
  expect(queryFn).not.toHaveBeenCalled()

  // Same value with an older timestamp: 10,000 ms exceeds the `staleTime` of 5000, while the 2000
  // ms above didn't, so only this focus refetches.
  client.setQueryData(queryKey, 'old', { updatedAt: Date.now() - 10_000 })
  window.dispatchEvent(new Event('focus'))
  await expect.poll(() => client.getQueryData(queryKey)).toBe('new')
})
