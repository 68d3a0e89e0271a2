import type { Page } from 'playwright'
import { goTo } from '../support/navigation.ts'
import { until } from '../support/until.ts'

export interface TabSwitches {
  /** The milliseconds from the key press to the paint of the other tab's page: all times for each tab that was shown before. */
  known: number[][]
  /** The milliseconds from the key press to the paint, for the first visit of each tab. */
  first: number[]
}

/** Opens the paths in background tabs and switches between the tabs with Ctrl/Cmd and a digit. */
export async function measureTabSwitch(page: Page, paths: readonly string[], rounds = 5): Promise<TabSwitches> {
  await page.locator('[data-tab-active]').waitFor()
  const tabs = page.locator('[data-tab-frame]:not([inert])')
  for (const path of paths) {
    const before = await tabs.count()
    await goTo(page, path, 'background-tab')
    await until(`a tab for ${path}`, async () => (await tabs.count()) > before)
  }
  const digits = Array.from({ length: Math.min(8, await tabs.count()) }, (_, index) => index + 1)
  // Skips the first tab, because it is already active.
  const round = [...digits.slice(1), 1]
  const first = await takeAll(page, round)
  const turns: number[][] = []
  for (let turn = 0; turn < rounds; turn += 1) turns.push(await takeAll(page, round))
  return { known: round.map((_, at) => turns.map((times) => times[at]!)), first }
}

async function takeAll(page: Page, digits: readonly number[]): Promise<number[]> {
  const times: number[] = []
  for (const digit of digits) times.push(await timeSwitch(page, digit))
  return times
}

/** Measures the time from the key press to the first paint in which the tab's page contains an element that matches `sign`. */
export async function timeSwitch(page: Page, digit: number, sign = '*'): Promise<number> {
  // Waits until the page is idle, so that work left from the last switch isn't measured. Has a time limit, because a hidden
  // page may never become idle.
  await page.evaluate(() => new Promise<void>((resolve) => requestIdleCallback(() => resolve(), { timeout: 500 })))
  const shown = await page.evaluateHandle(
    ({ position, content }) => {
      const pageOf = () => document.querySelector('[data-slot=main-canvas] main')
      const before = pageOf()
      const isShown = () => {
        const frames = document.querySelectorAll<HTMLElement>('[data-tab-frame]:not([inert])')
        const now = pageOf()
        return frames[position]?.dataset['active'] === 'true' && now !== before && Boolean(now?.querySelector(content))
      }
      const picture = new Promise<number>((resolve) => {
        const look = () => {
          if (!isShown()) return requestAnimationFrame(look)
          return setTimeout(() => resolve(performance.timeOrigin + performance.now())) // runs after this frame was painted
        }
        requestAnimationFrame(look)
      })
      return { picture }
    },
    { position: digit - 1, content: sign },
  )
  await page.keyboard.down('ControlOrMeta')
  const pressed = performance.timeOrigin + performance.now()
  const key = page.keyboard.press(String(digit))
  const taken = (await shown.evaluate(({ picture }) => picture)) - pressed
  await key
  await page.keyboard.up('ControlOrMeta')
  await shown.dispose()
  return taken
}
