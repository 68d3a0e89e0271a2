/*
 * Measures the search twice: the index engine alone in this process, and the whole application
 * with its server. The first test fills an engine with generated texts, then reports its memory,
 * single searches and a simulated typist. The second waits until the window answers searches
 * without the server, times each key, and restarts the application to see that the stored copy is
 * used again.
 */
import { expect, it, onTestFinished } from 'vitest'
import { SearchIndexEngine } from '@quorvel/core/search/engine/search-index-engine.ts'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from '../support/application.ts'
import { accountButton } from '../support/navigation.ts'
import { figure, median } from './figure.ts'

const ISSUES = 50_000
const COMMENTS = 150_000
const SENTENCE = 'offline edits are lost when two tabs sync'
/**
 * The time between two keys of the simulated typist, which makes ten keys a second.
 */
const KEY_MS = 100

const words = 'the sync of edits was lost when tabs went offline and came back with two old notes on every visit'.split(
  ' ',
)
/**
 * The same seed gives the same text, so runs are comparable: `textOf(1, 3)` is "tabs1 went2
 * came3". Because of the number at its end, no word of a query stands alone in these texts.
 */
const textOf = (seed: number, length: number) =>
  Array.from(
    { length },
    (_word, index) => `${words[(seed * 7 + index * index) % words.length]}${(seed + index) % 97}`,
  ).join(' ')

/** About 80 MB, which is what a team of fifty writes in several years. */
function fillIndex(): SearchIndexEngine {
  const engine = new SearchIndexEngine()
  // One time for all entries, so that age can't tell them apart.
  const updated_at = '2026-01-01T00:00:00.000Z'
  for (let number = 1; number <= ISSUES; number++)
    engine.upsertIssue({
      id: `i${number}`,
      number,
      status: 'todo',
      title: textOf(number, 7),
      description: textOf(number, 80),
      updated_at,
    })
  for (let index = 0; index < COMMENTS; index++)
    engine.upsertComment({
      id: `c${index}`,
      issue_id: `i${index % ISSUES}`,
      content: textOf(index, 45),
      created_at: updated_at,
    })
  return engine
}

it('searches all texts of a large workspace', () => {
  const before = process.memoryUsage().heapUsed
  const engine = fillIndex()
  // `gc` exists only if Node was started with `--expose-gc`. Otherwise the call is skipped, and
  // garbage from filling the index counts as memory too.
  globalThis.gc?.()
  figure('search: memory for all texts', (process.memoryUsage().heapUsed - before) / 2 ** 20, 'MB', 250)
  figure('search: the texts themselves', engine.textBytes / 2 ** 20, 'MB')
  const measure = (q: string) => {
    const start = performance.now()
    engine.searchIssues({ q, include_closed: true, limit: 20 })
    return performance.now() - start
  }
  // The median of five runs, so that one interrupted search doesn't decide the figure.
  const usual = (q: string) => median(Array.from({ length: 5 }, () => measure(q)))
  figure('search: one word', usual('offline'), 'ms', 400)
  figure('search: eight words', usual(SENTENCE), 'ms')

  // Like the page: the worker runs one search at a time, then the one for the latest text.
  let free = 0
  // Key n is pressed at n * 100 ms, and `free` is when the worker has finished.
  for (let typed = 1; typed <= SENTENCE.length;) {
    // A search starts when its key is pressed or when the worker is free, whichever is later. If
    // the first takes 250 ms, it starts at 100 and `free` becomes 350.
    free = Math.max(free, typed * KEY_MS) + measure(SENTENCE.slice(0, typed))
    // Goes on with the latest key pressed by then, so at 350 ms it takes key 3 and skips key 2.
    // The inner limit makes sure the full sentence is searched, and the outer one that the loop
    // moves on.
    typed = Math.max(typed + 1, Math.min(SENTENCE.length, Math.floor(free / KEY_MS)))
  }
  // Subtracts the moment of the last key, 41 * 100 = 4,100 ms, which leaves the wait that the user
  // notices.
  figure('search: last rows of a sentence, after its last key', free - SENTENCE.length * KEY_MS, 'ms', 1500)
})

it('finds issues at every key in the window, also right after a restart', { timeout: 900_000 }, async () => {
  const server = await startServer({ variant: 'large' })
  onTestFinished(server.stop)
  const application = await startApplication({ server })
  // `serves` reads this variable at each call, so it must be set to the new window after the
  // restart.
  let page = await application.window()
  // Runs one search in the window and tells whether it was answered without asking the server. It
  // closes the dialog again, so that it can be repeated.
  const serves = async () => {
    const asked: string[] = []
    const note = (request: { url: () => string }) => void asked.push(new URL(request.url()).pathname)
    page.on('request', note)
    await page.keyboard.press('Control+k')
    await page.getByRole('combobox').fill('#invoice is')
    await page.locator('[data-type=issue]:not([aria-disabled=true])').first().waitFor()
    // Each call adds its own listener, which would otherwise pile up while polling.
    page.off('request', note)
    await page.keyboard.press('Escape')
    // The next call must not find the old dialog still closing.
    await page.getByRole('combobox').waitFor({ state: 'detached' })
    return !asked.includes('/api/issues/search')
  }
  await accountButton(page).waitFor()
  // The first copy is loaded in the background, in 250 requests.
  await expect.poll(serves, { timeout: 600_000, interval: 5000 }).toBe(true)

  await page.keyboard.press('Control+k')
  await page.keyboard.type('#')
  const times: number[] = []
  for (const key of 'invoice is missing') {
    const start = performance.now()
    await page.keyboard.type(key)
    // `ariaDisabled` is null on a row without the attribute, but without any row the expression is
    // undefined, so the wait goes on until there is a usable row and a marked match.
    await page.waitForFunction(
      () => document.querySelector('[data-type=issue]')?.ariaDisabled === null && document.querySelector('mark'),
    )
    times.push(performance.now() - start)
  }
  figure('search: from a key to its rows, 50,000 issues', median(times), 'ms', 100)

  await application.quit()
  const snapshots: string[] = []
  const again = await application.startAgain()
  page = await again.window()
  // Collects requests for a snapshot, which the check at the end expects not to happen after the
  // restart.
  page.on('request', (request) => {
    if (request.url().includes('/search-index/snapshot')) snapshots.push(request.url())
  })
  await accountButton(page).waitFor()
  const start = performance.now()
  // Polls every 500 ms, so the figure also includes the wait between two tries.
  await expect.poll(serves, { timeout: 60_000, interval: 500 }).toBe(true)
  figure('search: from the window to answers of the stored copy', (performance.now() - start) / 1000, 's', 6)
  expect(snapshots).toEqual([])
})
