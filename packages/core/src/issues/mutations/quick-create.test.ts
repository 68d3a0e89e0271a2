/*
 * Checks when a repeated quick-create request starts a second run and when it recognises the run
 * of a request whose response was lost. The fake server records a run before it drops the
 * response, so a retry can find that run in the task list. The number of calls to `start` shows
 * what the retry decided.
 */
import { expect, it, vi } from 'vitest'
import { ApiError } from '../../api/api-error.ts'
import type { AgentTask } from '../../types/task.ts'
import { useFakeApi } from '../testing/fake-api.ts'
import { quickCreateIssue } from './quick-create.ts'

/**
 * Shared so that the tests can check by identity that this very error reaches the caller.
 */
const lost = new TypeError('Failed to fetch')

/** Simulates a server that starts a run for each request. A request that is `lost` is handled, but gets no response. */
function serve(run: Partial<AgentTask> = {}) {
  const runs: AgentTask[] = []
  const start = vi.fn(async (prompt: string, isLost: boolean) => {
    const created_at = new Date().toISOString()
    // The count keeps ids distinct when the same prompt is sent twice.
    const id = `${prompt} ${runs.length}`
    const started: AgentTask = { id, agent_id: 'fern', issue_id: '', status: 'queued', created_at }
    // `run` is spread last, so even `kind: undefined` replaces the default.
    runs.unshift({ ...started, kind: 'quick_create', trigger_summary: prompt, ...run })
    if (isLost) throw lost
    return runs[0]
  })
  // Each request takes one value from the front. Once the list is empty, responses arrive
  // normally.
  const losses: boolean[] = []
  useFakeApi({
    quickCreateIssue: ({ prompt }: { prompt: string }) => start(prompt, losses.shift() ?? false),
    createCommentSubIssue: (_id: string, { quick_create }: { quick_create: { prompt: string } }) =>
      start(quick_create.prompt, losses.shift() ?? false),
    listAgentTasksPage: async () => ({ tasks: runs, nextCursor: null }),
  })
  return { start, losses }
}

// "Write down that its summ…" matches because the prompt begins with the text before the ellipsis.
// "Write down" is also a beginning, but has no ellipsis and so counts as another prompt. Each
// prompt contains `when`, which keeps the cases apart in state that outlives a test.
it.each([
  { when: 'a run was started', run: {}, starts: 1 },
  { when: 'its summary was shortened', run: { trigger_summary: 'Write down that its summ…' }, starts: 1 },
  { when: 'the run has failed', run: { status: 'failed' }, starts: 2 },
  { when: 'the run does something else', run: { kind: undefined }, starts: 2 },
  { when: 'the run had another prompt', run: { trigger_summary: 'Write down' }, starts: 2 },
] as const)('starts $starts run(s) if the first response was lost and $when', async ({ when, run, starts }) => {
  const { start, losses } = serve(run)
  losses.push(true)
  const attempt = () => quickCreateIssue('fern', { agent_id: 'fern', prompt: `Write down that ${when}` })
  await expect(attempt()).rejects.toBe(lost)
  await attempt()
  expect(start).toHaveBeenCalledTimes(starts)
})

it('starts a run from a comment only once, too', async () => {
  const { start, losses } = serve()
  losses.push(true)
  // The capture token differs between the attempts, yet the retry must still be recognised by the
  // comment's id and the request.
  const attempt = (captureToken: string) =>
    quickCreateIssue('fern', { agent_id: 'fern', prompt: 'They rust' }, { id: 'c', captureToken })
  await expect(attempt('before')).rejects.toBe(lost)
  await attempt('after')
  expect(start).toHaveBeenCalledTimes(1)
})

it('does not take an earlier run with the same prompt for that of a request that never arrived', async () => {
  const { start } = serve()
  const attempt = () => quickCreateIssue('fern', { agent_id: 'fern', prompt: 'Order tea' })
  await attempt()
  // This replaces the implementation for one call, so no run is recorded. The third attempt sees
  // just the first run, which is already confirmed, and has to start its own.
  start.mockRejectedValueOnce(new ApiError('Away', 502, ''))
  await expect(attempt()).rejects.toThrow('Away')
  await attempt()
  expect(start).toHaveBeenCalledTimes(3)
})
