import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { runMutation } from '../../cache/run-mutation.ts'
import { issueWriteMutationKey } from '../../issues/keys.ts'
import { createQueryClient } from '../../platform/query-client.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxKeys } from '../keys.ts'
import { onInboxInvalidate, onInboxIssueStatusChanged } from './appliers.ts'

const WS = 'ws'
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

let cache: QueryClient
let stop: () => void
let onServer: string
const read = vi.fn(async () => {
  const answer = [{ id: 'n', issue_id: 'a', issue_status: onServer }]
  await wait(100)
  return answer
})
const shown = () => cache.getQueryData<InboxItem[]>(inboxKeys.list(WS))?.map((item) => item.issue_status)

beforeEach(() => {
  vi.useFakeTimers()
  cache = createQueryClient()
  onServer = 'todo'
  read.mockClear()
  stop = new QueryObserver(cache, { queryKey: inboxKeys.list(WS), queryFn: read }).subscribe(() => {})
})
afterEach(() => {
  stop()
  cache.clear()
  vi.useRealTimers()
})

it('reads the inbox once after several issue writes, and not while one runs', async () => {
  await vi.advanceTimersByTimeAsync(100)
  const writes = [200, 400].map((ms) =>
    runMutation(cache, { mutationKey: issueWriteMutationKey(WS), mutationFn: () => wait(ms) }, undefined),
  )
  await vi.advanceTimersByTimeAsync(10)
  onInboxInvalidate(cache, WS)
  onInboxInvalidate(cache, WS)
  await vi.advanceTimersByTimeAsync(300)
  expect(read).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(100)
  await Promise.all(writes)
  expect(read).toHaveBeenCalledTimes(2)
})

it('keeps a status that came while the inbox was being read', async () => {
  await vi.advanceTimersByTimeAsync(50)
  onServer = 'done'
  onInboxIssueStatusChanged(cache, WS, 'a', 'done')
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual(['done'])
})
