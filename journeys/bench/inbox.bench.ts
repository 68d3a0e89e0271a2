/*
 * Runs the whole application against a server with a large set of data, and times keys and
 * scrolling in the inbox. The steps build on each other: the section is expanded, an issue is
 * opened, the keys move on from there, and the scrolling uses the same panel at the end.
 */
import { it, onTestFinished } from 'vitest'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from '../support/application.ts'
import { goTo } from '../support/navigation.ts'
import { figure, median } from './figure.ts'

const STEPS = 8

it('goes through 2000 notifications without waiting', { timeout: 240_000 }, async () => {
  const server = await startServer({ variant: 'large' })
  onTestFinished(server.stop)
  const page = await (await startApplication({ server })).window()
  await goTo(page, '/larkfield/inbox')
  await page.getByText('Pick a notification').waitFor()
  await page
    .getByRole('button', { name: /^Show \d{3,} more$/ })
    .first()
    .click()
  await page.keyboard.press('j')
  await page.locator('.issue-page').getByRole('heading', { level: 1 }).waitFor()

  /** Measures the time from the key press to the frame that shows another issue's title. */
  const timeKey = (key: string) =>
    page.evaluate(async (pressed) => {
      const title = () => document.querySelector('.issue-page :is(h1, [aria-level="1"])')?.textContent
      const [before, start] = [title(), performance.now()]
      // The event is created inside the page, so that the time doesn't include the way from the
      // test to the browser.
      document.body.dispatchEvent(
        new KeyboardEvent('keydown', {
          key: pressed,
          code: `Key${pressed.toUpperCase()}`,
          bubbles: true,
          cancelable: true,
        }),
      )
      // Looks once per frame. A missing title counts as not ready, and so does the old one, so two
      // neighbouring issues must have different titles or the loop wouldn't end.
      while (!title() || title() === before) await new Promise((resolve) => requestAnimationFrame(resolve))
      return performance.now() - start
    }, key)
  for (const [key, name] of [
    ['j', 'J'],
    ['e', 'E'],
  ] as const) {
    const times: number[] = []
    for (let step = 0; step < STEPS; step += 1) {
      await page.waitForTimeout(800) // time for preloading the next issues, as when somebody reads
      times.push(await timeKey(key))
    }
    figure(`inbox: ${name} to the next issue, 2000 notifications`, median(times), 'ms', 250)
  }

  const frames = await page.evaluate(async () => {
    const panel = document.querySelector('[data-slot=panel-body]')!
    const times: number[] = []
    let last = performance.now()
    for (let frame = 0; frame < 240; frame += 1) {
      panel.scrollTop += 60
      const now = await new Promise<number>((resolve) => requestAnimationFrame(resolve))
      times.push(now - last)
      last = now
    }
    // The first interval begins somewhere within a frame, so it is left out. Of the 239 that
    // remain, index 227 is used, which leaves 11 longer ones.
    return times.slice(1)
  })
  const slowest = frames.toSorted((one, other) => one - other)[Math.floor(frames.length * 0.95)]!
  figure('inbox: scrolling its section, 95 % of frames', slowest, 'ms', 35)
})
