/*
 * Renders the run history dialog in a browser, with functions in place of the requests for runs
 * and reruns. The tests read what a person would see: sums, rows, details and error texts. Rows
 * are looked up in the DOM at the moment of the call, so a test has to wait for the list before it
 * reaches for one.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { testCache } from '../../testing/test-cache.ts'
import { makeRun, RunsPage, serveRuns } from '../transcript/transcript.test-support.tsx'
import { IssueRunsDialog } from './issue-runs-dialog.tsx'

/**
 * The runs start from the real midnight of today, so the list puts them under "Today".
 */
const today = new Date().setHours(0, 0, 0, 0)
const minute = (minutes: number) => new Date(today + minutes * 60_000).toISOString()
const run = (id: string, from: number, to: number, fields: Partial<AgentTask> = {}) =>
  makeRun({ id, started_at: minute(from), completed_at: minute(to), trigger_summary: `Request ${id}`, ...fields })

/**
 * The lengths are 10 + 1 + 2 + 2 = 15 minutes. Only the first run has a price: 200K input tokens
 * make one dollar and 40K output tokens the other.
 */
const own = [
  run('a', 10, 20, { usage: [{ model: 'claude-opus-4-5', input_tokens: 200_000, output_tokens: 40_000 }] }),
  run('b', 30, 31, { usage: [{ provider: 'acme', model: 'constructor', input_tokens: 5 }] }),
  run('c', 40, 42, { status: 'failed', failure_reason: 'timeout', attribution: { source: 'unattributed' } }),
  run('d', 50, 52, { status: 'cancelled', cancelled_by: { type: 'member', name: 'Mira' } }),
]
/**
 * Its 100K input tokens cost $0.50, which raises the total from $2.00 to $2.50 once sub-issues are
 * included.
 */
const below = run('e', 60, 65, {
  issue_id: 'child',
  issue_identifier: 'LRK-2',
  usage: [{ model: 'claude-opus-4-5', input_tokens: 100_000 }],
})

const dialog = () => page.getByRole('dialog', { name: 'Runs' })
const stat = (name: string) => dialog().getByRole('group', { name, exact: true })
/**
 * Unlike the other locators this one doesn't wait: `querySelector` runs at once, and the row must
 * already be rendered.
 */
const row = (id: string) => page.elementLocator(document.querySelector(`[data-run-row="${id}"]`)!)

const show = (answers: Record<string, unknown>) => {
  serveRuns(answers)
  return render(
    <RunsPage client={testCache()}>
      <IssueRunsDialog
        open
        onOpenChange={() => {}}
        issueId="i"
        identifier="LRK-1"
        issueTitle="Lost edits"
        hasChildren
      />
    </RunsPage>,
  )
}

it('adds up what an issue has cost, with and without its sub-issues', async () => {
  await page.viewport(1280, 900)
  await show({ listTasksByIssue: async (_id: string, withChildren: boolean) => (withChildren ? [...own, below] : own) })
  await expect.element(stat('Cost')).toHaveTextContent('$2.00')
  await expect.element(stat('Runs')).toHaveTextContent('4 · 1 failed · 1 cancelled')
  await expect
    .element(dialog().getByRole('region', { name: 'Today' }))
    .toHaveTextContent('4 runs · 15m · 240K tokens · $2.00')
  await expect.element(dialog().getByText(/acme\/constructor/)).toBeVisible()
  // Usage of a model without a price counts as $0.00, whereas run c, which reported no usage, ends
  // in dashes.
  await expect.element(row('b')).toHaveTextContent('$0.00')
  // The second run has no attribution. Its cells must stay in their columns.
  const leftOf = (text: RegExp) => dialog().getByText(text).element().getBoundingClientRect().left
  expect(leftOf(/Request c/)).toBe(leftOf(/Request a/))
  expect(row('c').element().textContent).toMatch(/Failed——$/)
  await row('d').getByRole('button', { name: 'Details' }).click()
  await expect
    .element(page.elementLocator(document.getElementById('run-details-d')!))
    .toHaveTextContent('Cancelled by Mira')
  await dialog().getByRole('button', { name: 'Total cost' }).click()
  await expect.element(dialog().getByRole('img', { name: 'Cost over time: 4 runs, $2.00' })).toBeVisible()

  await dialog().getByRole('checkbox', { name: 'Include sub-issues' }).click()
  await expect.element(stat('Cost')).toHaveTextContent('$2.50')
  await expect.element(row('e')).toHaveTextContent('LRK-2')
})

it('renders the runs in sight of a day with hundreds, and scrolls nothing but their list', async () => {
  await page.viewport(1280, 900)
  // Six hundred runs of one minute fill ten hours from midnight, so they all fall on the same day.
  const many = Array.from({ length: 600 }, (_, index) => run(`r${index}`, index, index + 1))
  await show({ listTasksByIssue: async () => many })
  await expect.element(stat('Runs')).toHaveTextContent('600')
  await expect.element(row('r599')).toBeVisible()
  // The list starts with the newest run and renders only the rows near the visible part.
  expect(document.querySelectorAll('[data-run-row]').length).toBeLessThan(60)
  // Equal heights mean that the dialog itself has nothing to scroll.
  const { scrollHeight, clientHeight } = dialog().element()
  expect(scrollHeight).toBe(clientHeight)

  // The browser limits this to the greatest possible offset, which is the end of the list. The
  // oldest run is rendered only after that, hence the wait.
  document.querySelector('[data-tab-scroll-root=issue-runs]')!.scrollTop = 1e6
  await vi.waitFor(() => expect(document.querySelector('[data-run-row="r0"]')).not.toBeNull())
  await row('r0').getByRole('button', { name: 'Details' }).click()
  await expect.element(page.elementLocator(document.getElementById('run-details-r0')!)).toBeInViewport()
})

it('says that it could not load the runs, and loads them on request', async () => {
  // Functions instead of promises, so that the rejection arises when the request is made and not
  // earlier as an unhandled one.
  const answers = [async () => Promise.reject(new Error('down')), async () => own]
  await show({ listTasksByIssue: async () => answers.shift()!() })
  await dialog().getByRole('button', { name: 'Could not load the runs. Try again' }).click()
  await expect.element(stat('Runs')).toHaveTextContent('4')
})

it('says why a failed run may not be started again', async () => {
  const rerun = vi.fn(async () => {
    throw new ApiError('Forbidden', 403, 'Forbidden', { code: 'invocation_not_allowed' })
  })
  await show({ listTasksByIssue: async () => own, rerunIssue: rerun })
  await vi.waitFor(() => expect(document.querySelector('[data-run-row="c"]')).not.toBeNull())
  const retry = row('c').getByRole('button', { name: 'Start this run again' })
  await retry.click()
  await expect.element(page.getByText('You cannot start this agent. Its owner decides who may.')).toBeVisible()
  // One click makes one request, with the id of the issue and that of the run.
  expect(rerun.mock.calls).toEqual([['i', 'c']])
  // After the refusal the button must not stay disabled.
  await expect.element(retry).toBeEnabled()
})
