/*
 * Tests the execution log at two levels. `buildExecutionLog` and `coveredComments` are called
 * directly with made-up runs, to check order and counts. The section itself is rendered in a
 * browser with served answers, to check stopping a run, keeping a transcript open, and the empty
 * and failed states. Several answers change between calls, so the order of steps in those tests
 * matters.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { testCache } from '../../testing/test-cache.ts'
import { makeRun, RunsPage, serveRuns } from '../transcript/transcript.test-support.tsx'
import { ExecutionLogSection } from './execution-log-section.tsx'
import { buildExecutionLog, coveredComments } from './log-order.ts'

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
/**
 * Created an hour ago and completed ten minutes ago unless `fields` says otherwise. Tests with a
 * running run therefore set `completed_at` to null.
 */
const run = (id: string, fields: Partial<AgentTask> = {}) =>
  makeRun({ id, trigger_summary: `Request ${id}`, created_at: minutesAgo(60), completed_at: minutesAgo(10), ...fields })
const ids = (tasks: readonly AgentTask[]) => tasks.map(({ id }) => id)

it('lists queued runs as runtimes take them, and fills the rest with the latest past ones', () => {
  const queued = (id: string, fields: Partial<AgentTask>) => run(id, { status: 'queued', ...fields })
  const log = buildExecutionLog([
    run('old', { completed_at: minutesAgo(50) }),
    run('done', { completed_at: minutesAgo(5) }),
    run('asleep', { status: 'deferred' }),
    queued('later', { created_at: minutesAgo(1) }),
    queued('b', { created_at: '' }),
    queued('urgent', { priority: 3, created_at: minutesAgo(0) }),
    run('starting', { status: 'dispatched' }),
    run('now', { status: 'running' }),
  ])
  // Running comes before dispatched, and both before the queue. `urgent` is the newest but leads
  // the queue through its priority, and `b` with its empty date goes ahead of `later`. The
  // deferred run is in neither list.
  expect(ids(log.active)).toEqual(['now', 'starting', 'urgent', 'b', 'later'])
  expect([log.isQueueGrouped, ids(log.latest), log.pastCount]).toEqual([true, ['done', 'old'], 2])
  // Evaluated once, so that both runs have exactly the same time; two calls of `minutesAgo` could
  // differ by a millisecond. In this tie, the failed run has to come first although it is passed
  // second.
  const same = { completed_at: minutesAgo(5) }
  expect(ids(buildExecutionLog([run('ok', same), run('bad', { ...same, status: 'failed' })]).latest)).toEqual([
    'bad',
    'ok',
  ])
})

// The second and third cases have the same comment fields. Only the status `queued` raises the
// count from 0 to 2.
it.each([
  { when: 'the trigger is also the only one that joined', fields: { coalesced_comment_ids: ['c'] }, count: 1 },
  { when: 'it was given others', fields: { coalesced_comment_ids: ['d'], delivered_comment_ids: [] }, count: 0 },
  {
    when: 'it still waits',
    fields: { status: 'queued', coalesced_comment_ids: ['d'], delivered_comment_ids: [] },
    count: 2,
  },
  { when: 'it was cancelled', fields: { status: 'cancelled', coalesced_comment_ids: ['d'] }, count: 0 },
])('counts $count comments of a run when $when', ({ fields, count }) =>
  expect(coveredComments(run('a', fields as Partial<AgentTask>))).toBe(count),
)

/**
 * Looks in the document at once, without waiting, so the row must already be there when this is
 * called.
 */
const row = (id: string) => page.elementLocator(document.querySelector(`[data-log-run="${id}"]`)!)
const show = (answers: Record<string, unknown>, hasChildren = false) => {
  serveRuns(answers)
  return render(
    <RunsPage client={testCache()}>
      <div style={{ width: 296 }}>
        <ExecutionLogSection issueId="i" identifier="LRK-1" hasChildren={hasChildren} />
      </div>
    </RunsPage>,
  )
}

it('stops a run through its own issue after asking, and can be tried again', async () => {
  // Each call takes the next answer: the first attempt fails and the second succeeds. A third
  // would find the list empty and throw.
  const answers = [async () => Promise.reject(new Error('The agent is restarting.')), async () => run('below')]
  const cancel = vi.fn(async (_issue: string, _task: string) => answers.shift()!())
  // The section is shown for issue `i`, but this run belongs to `child`. The calls expected below
  // prove that the run's own issue is used.
  const tasks = [run('below', { status: 'running', issue_id: 'child', completed_at: null }), run('old')]
  await show({ listTasksByIssue: async () => tasks, cancelTask: cancel })
  await expect.element(page.getByRole('region', { name: '1 active' })).toBeVisible()
  const stop = row('below').getByRole('button', { name: 'Stop this run' })
  const stopIt = async () => {
    await stop.click()
    await page.getByRole('alertdialog').getByRole('button', { name: /Stop/ }).click()
  }
  await stopIt()
  await expect.element(page.getByText('The agent is restarting.')).toBeVisible()
  await stopIt()
  await vi.waitFor(() =>
    expect(cancel.mock.calls).toEqual([
      ['child', 'below'],
      ['child', 'below'],
    ]),
  )
  // The served list still says that the run is running, so the row remains, and its button must
  // not become available again after the successful stop.
  await expect.element(stop).toBeDisabled()
})

it('keeps a transcript open when its run ends and leaves the active ones', async () => {
  // Read anew on each request, so that changing it and refetching makes the same run come back as
  // completed.
  let status: AgentTask['status'] = 'running'
  const client = testCache()
  serveRuns({ listTasksByIssue: async () => [run('now', { status, completed_at: null })] })
  await render(
    <RunsPage client={client}>
      <ExecutionLogSection issueId="i" />
    </RunsPage>,
  )
  // `row` doesn't wait, so the first load has to be finished before it is used.
  await vi.waitFor(() => expect(document.querySelector('[data-log-run]')).not.toBeNull())
  await row('now').getByRole('button', { name: 'View transcript' }).click()
  const dialog = page.getByRole('dialog', { name: 'Transcript of Fern' })
  await expect.element(dialog.getByText('Running', { exact: true })).toBeVisible()
  status = 'completed'
  await client.refetchQueries()
  // The same dialog has to show the new status, even though the active list that held the button
  // is gone.
  await expect.element(dialog.getByText('Completed', { exact: true })).toBeVisible()
  expect(page.getByRole('region', { name: '1 active' }).query()).toBeNull()
})

it('is not there for an issue without runs, but says so above sub-issues, and when it could not load them', async () => {
  const { unmount } = await show({ listTasksByIssue: async () => [run('asleep', { status: 'deferred' })] })
  // Gives the request time to finish. Without the pause, the check could pass simply because
  // nothing had loaded yet.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(page.getByRole('button', { name: 'Runs' }).query()).toBeNull()
  await unmount()
  // The first load fails and the retry gets an empty list. With `hasChildren` set, the section
  // then says that there are no runs instead of disappearing.
  const answers = [async () => Promise.reject(new Error('down')), async () => []]
  await show({ listTasksByIssue: async () => answers.shift()!() }, true)
  await page.getByRole('button', { name: 'Could not load the runs. Try again' }).click()
  await expect.element(page.getByText('No runs yet')).toBeVisible()
})
