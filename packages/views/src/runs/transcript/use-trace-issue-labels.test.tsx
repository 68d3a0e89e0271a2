import { makeIssue, useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { QueryClientProvider } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { testCache } from '../../testing/test-cache.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { useTraceIssueLabels } from './trace-issue-labels.ts'

it('shows identifiers once their issues are read, and leaves an id that can’t be read', async () => {
  const [known, gone] = ['0a1b2c3d-0000-4000-8000-00000000000a', '0a1b2c3d-0000-4000-8000-00000000000b']
  const getIssue = vi.fn(async (id: string) => {
    if (id === gone) throw new Error('Not found')
    return makeIssue({ id, identifier: 'ABC-1' })
  })
  useFakeApi({ getIssue })
  const events: TranscriptItem[] = [{ seq: 1, type: 'tool_use', input: { issue_id: gone } }]
  const client = testCache()
  let enabled = false
  const { result, rerender } = await renderHook(() => useTraceIssueLabels('ws', known, events, enabled), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  const text = `${known} blocks ${gone}`
  expect([result.current(text), getIssue.mock.calls.length]).toEqual([text, 0])
  enabled = true
  await rerender()
  await vi.waitFor(() => expect(result.current(text)).toBe(`ABC-1 blocks ${gone}`))
  expect(getIssue).toHaveBeenCalledTimes(2)
  const format = result.current
  await rerender()
  expect(result.current).toBe(format)
})
