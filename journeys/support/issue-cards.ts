import type { Locator, Page } from 'playwright'
import { until } from './until.ts'

/** Chooses a layout in the display options of an issue page. */
export async function showAs(page: Page, view: string): Promise<void> {
  await page.getByRole('button', { name: 'Display options' }).click()
  await page.getByRole('group', { name: 'Layout' }).getByRole('button', { name: view }).click()
  await page.keyboard.press('Escape')
  // The button of the closed panel gets the focus and would receive the keys for the list.
  await page.getByRole('button', { name: 'Display options' }).blur()
}

export const cardOf = (page: Page, title: string): Locator =>
  page.locator('[data-peek-target]', { hasText: title }).first()

const centreOf = async (element: Locator) => {
  const box = await element.boundingBox()
  return box && { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}
/** The heading of a status's column. */
const headingOf = (page: Page, status: string) => page.getByText(status, { exact: true }).last()

export async function isUnder(page: Page, title: string, status: string): Promise<boolean> {
  const [card, heading] = await Promise.all([centreOf(cardOf(page, title)), centreOf(headingOf(page, status))])
  return card !== null && heading !== null && Math.abs(card.x - heading.x) < 140
}

/** Drags a card into the column of a status. */
export async function dragTo(page: Page, title: string, status: string): Promise<void> {
  const from = (await centreOf(cardOf(page, title)))!
  const to = (await centreOf(headingOf(page, status)))!
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x + 10, from.y, { steps: 3 })
  await page.mouse.move(to.x, from.y, { steps: 10 })
  await page.mouse.up()
}

/** Measures the milliseconds from a drop in one window until the other window shows it. */
export async function timeToOther(mine: Page, theirs: Page, title: string, status: string): Promise<number> {
  await dragTo(mine, title, status)
  const dropped = Date.now()
  await until(`${title} under ${status} in the other window`, () => isUnder(theirs, title, status))
  return Date.now() - dropped
}
