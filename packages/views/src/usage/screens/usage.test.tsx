/*
 * Renders the whole usage page in a real browser against made-up dashboard rows and compares the
 * visible text with sums that can be done by hand. `show` signs somebody in, serves the lists of
 * agents, squads and projects, and passes the page's row requests to a function from the test,
 * which can record, answer or refuse them. The rows come from small builders, and the last segment
 * of the requested path picks which of them a request gets.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { RunsPage, serveRuns } from '../../runs/transcript/transcript.test-support.tsx'
import { signInAs } from '../../testing/sign-in-as.ts'
import { testCache } from '../../testing/test-cache.ts'
import DashboardPage from './usage.tsx'

const date = todayIso()
/**
 * One number sets both figures: 3 gives 3,000 tokens and 30,000,000,000 ticks, which the board
 * shows as 3K and $3.00.
 */
const used = (agent_id: string, squad_id: string, dollars: number) => ({
  date,
  agent_id,
  squad_id,
  provider: 'practice',
  model: 'm',
  input_tokens: dollars * 1000,
  cost_usd_ticks: dollars * 10_000_000_000,
  task_count: 1,
})
/**
 * A run lasts 60 seconds here. Where `metered_task_count` is below `task_count`, the board must
 * say how many runs lack usage data.
 */
const ran = (agent_id: string, squad_id: string, task_count: number, metered_task_count: number) => ({
  date,
  agent_id,
  squad_id,
  task_count,
  metered_task_count,
  total_seconds: task_count * 60,
  failed_count: 0,
  cancelled_count: 0,
})
const usage = [used('fern', 'crew', 3), used('fern', '', 4), used('gone', '', 2)]
const runs = [ran('fern', 'crew', 2, 1), ran('fern', '', 1, 1), ran('gone', '', 1, 1), ran('idle', 'crew', 1, 0)]
const failed = (agent_id: string, failure_reason: string, task_count: number) => ({
  date,
  agent_id,
  squad_id: '',
  failure_reason,
  task_count,
})

/**
 * The keys must equal the last path segments that the page requests, because `rowsOf` asserts that
 * it finds an entry.
 */
const parts: Record<string, object[]> = {
  'daily-usage': usage,
  'agent-usage': usage,
  'run-time': runs,
  'daily-runs': runs,
  failures: [failed('fern', '', 3), failed('fern', 'timeout', 1), failed('gone', 'brand_new_reason', 1)],
}

const show = (fetchDashboardRows: (path: string, params: object) => Promise<object[]>) => {
  signInAs('mira')
  serveRuns({
    // `gone` has rows but is missing from this list, so the page has to treat it as a deleted
    // agent.
    listAgents: async () => ['fern', 'idle'].map((id) => ({ id, name: id === 'fern' ? 'Fern' : 'Idle' })),
    listSquads: async () => [{ id: 'crew', name: 'Sync crew', leader_id: 'fern' }],
    listProjects: async () => ({ projects: [], total: 0 }),
    fetchDashboardRows,
  })
  return render(
    <RunsPage client={testCache()}>
      <DashboardPage />
    </RunsPage>,
  )
}
const rowsOf = (path: string) => parts[path.split('/').at(-1) ?? '']!
const board = () => page.getByRole('list', { name: 'Who used what' })
const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()

it('ranks agents and squads, and says what their figures leave out', async () => {
  await page.viewport(1280, 900)
  const asked: object[] = []
  await show(async (path, params) => {
    asked.push(params)
    return rowsOf(path)
  })
  const rows = board().getByRole('listitem')
  // Fern's rows add up across squads: 3 + 4 dollars, 2 + 1 runs, and 3 - 2 = 1 run without usage
  // data, hence the "≥".
  await expect.element(rows.nth(0)).toHaveTextContent('Fern1 run without usage data≥7K≥$7.003m3')
  await expect.element(rows.nth(1)).toHaveTextContent('Deleted agents2K$2.00——')
  await expect.element(rows.nth(2)).toHaveTextContent('Idle1 run without usage data——1m1')

  await press('Squads')
  await press('Agents in Sync crew')
  await expect.element(rows.nth(0)).toHaveTextContent('Sync crew2 runs without usage data≥3K≥$3.003m3')
  await expect.element(rows.nth(1)).toHaveTextContent('FernLeader')

  await press('Who worked')
  await page.getByRole('menuitemradio', { name: 'Outside squads' }).click()
  // The request follows the menu click asynchronously, so the last recorded parameters are polled.
  await expect.poll(() => asked.at(-1)).toMatchObject({ days: 30, squad_id: 'none' })
})

it('counts failures, also those of deleted agents and for reasons it does not know', async () => {
  await show(async (path) => rowsOf(path))
  await press('Failures')
  // The rows hold 3 + 1 + 1 = 5 runs, and the two rows of one run count as failed: 2 / 5 = 40%.
  await expect.element(page.getByText('2 of 5 runs failed (40%)')).toBeVisible()
  const offenders = page.getByRole('list', { name: 'Failures by agent' }).getByRole('listitem')
  await expect.element(offenders.nth(0)).toHaveTextContent('Unknown11100%')
  await expect.element(offenders.nth(1).getByRole('link', { name: 'Fern' })).toBeVisible()
  await press('Show exact reasons')
  await expect.element(page.getByText('brand_new_reason')).toBeVisible()
})

it('offers to try again instead of showing zeros when one part fails', async () => {
  // Read again at each request, so changing it later lets the retry succeed.
  let isDown = true
  await show(async (path) => {
    if (isDown && path.endsWith('daily-runs')) throw new ApiError('down', 503, 'Service Unavailable')
    return rowsOf(path)
  })
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not load some figures')
  isDown = false
  await press('Try again')
  await expect.element(board()).toBeVisible()
})
