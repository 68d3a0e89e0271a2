/*
 * Measures how often an open project page reads from the server while the workspace changes 200
 * times a second. It first times one progress request for the largest project, then opens that
 * project in the application and counts matching requests during `SECONDS`. The listener must be
 * in place before the storm starts, or early reads would be missed.
 */
import { expect, it, onTestFinished } from 'vitest'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startStorm } from '@quorvel/workspace-server/testing/storm.ts'
import { startApplication } from '../support/application.ts'
import { goTo } from '../support/navigation.ts'
import { callServer } from '../support/call-server.ts'
import { figure } from './figure.ts'

const SECONDS = 20

it('reads a busy project seldom', { timeout: 240_000 }, async () => {
  const server = await startServer({ variant: 'large' })
  // Registered at once, so that the server stops even if a later step fails. Such callbacks run in
  // reverse order, which ends the storm before its server.
  onTestFinished(server.stop)
  const { projects } = await callServer<{ projects: { id: string; issue_count: number }[] }>(
    server,
    'GET /api/projects',
  )
  // `toSorted` leaves the answer as it is. Without any project, the next request would fail on
  // `largest.id`.
  const largest = projects.toSorted((a, b) => b.issue_count - a.issue_count)[0]!
  const start = performance.now()
  await callServer(server, `GET /api/projects/${largest.id}/progress`)
  figure(`projects: progress of ${largest.issue_count} issues`, performance.now() - start, 'ms', 1000)

  const page = await (await startApplication({ server })).window()
  await goTo(page, `/larkfield/projects/${largest.id}`)
  // Waits until the progress is on the page, so that the reads which brought it there aren't
  // counted.
  await page.getByText(/issues done$/).waitFor()
  const reads = { progress: 0, 'members or resources': 0 }
  page.on('request', (request) => {
    const asked = new URL(request.url()).pathname
    if (asked.endsWith('/progress')) reads.progress += 1
    // The end is anchored: `/api/projects/7/members` counts, but a longer path such as
    // `/api/projects/7/members/3` doesn't.
    if (/\/projects\/[^/]+\/(members|resources)$/.test(asked)) reads['members or resources'] += 1
  })
  onTestFinished(startStorm(server.store, 200))
  await page.waitForTimeout(SECONDS * 1000)
  // Without this check, a page that ignored the changes would get the best figure, 0 reads a
  // second.
  expect(reads.progress).toBeGreaterThan(0)
  const what = 'projects: 200 changes a second beside the page of one'
  // A rate, so 30 reads in 20 seconds give 1.5. The next figure is the plain count over the whole
  // time.
  figure(`${what}: reads of its progress`, reads.progress / SECONDS, '/s', 2)
  figure(`${what}: reads of its members or resources`, reads['members or resources'], '', 0)
})
