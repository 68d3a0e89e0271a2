import type { Locator, Page } from 'playwright'
import { beforeAll, expect, it } from 'vitest'
import { startApplication } from './application.ts'
import { accountButton, goTo } from './navigation.ts'
import { type Fault, type Proxy, startProxy } from './proxy.ts'
import { type Server, startServer } from './server.ts'

/** All steps of a file share one server with demonstration data, and one window. */
export let server: Server
export let page: Page
/** `LOSE='cut after' npm run journeys -- actions` loses the first response in each step. */
const fault = process.env['LOSE'] as Fault | undefined
let proxy: Proxy | undefined
/** What the page has asked for since the current step began, such as "PUT /api/me/password: 204". */
const responses: string[] = []

/** How many milliseconds a step waits for a condition. Other journeys wait longer, but here several steps can fail. */
const stepLimit = 60_000

beforeAll(async () => {
  server = await startServer()
  if (fault) proxy = await startProxy(server)
  page = await (await startApplication({ server: proxy ?? server })).window()
  await accountButton(page).waitFor()
  page.setDefaultTimeout(stepLimit)
  page.on('response', (response) => {
    const method = response.request().method()
    const { pathname } = new URL(response.url())
    if (method !== 'GET' && pathname.startsWith('/api/')) responses.push(`${method} ${pathname}: ${response.status()}`)
  })
})

let hasFailed = false
/** Closes whatever a failed step has left open. Only the next step does so, because the picture is taken before. */
async function recover(): Promise<void> {
  if (hasFailed) await reload()
  hasFailed = false
}

/** Unlike `page.reload()`, this doesn't ask about unsaved text. */
export const reload = () => Promise.all([page.waitForEvent('load'), page.evaluate(() => location.reload())])

/** Opens a page of the workspace before the steps of a group. */
export const startAt = (path: string): void =>
  beforeAll(async () => {
    await recover()
    await open(path)
    // Presses on a toast don't reach the page below it.
    await gone(page.locator('[data-sonner-toast]'))
  })

/**
 * A test that does something as a person would. It fails if the request isn't sent or is refused, if an error message
 * appears, or if the window doesn't show the result, which `act` waits for:
 *
 *     describe('labels', () => {
 *       startAt('issues/LRK-482')
 *       step('removes one', 'DELETE /api/issues/:id/labels/:labelId', async () => {
 *         await press('Remove the label “sync”')
 *         await gone(button('Remove the label “sync”'))
 *       })
 *     })
 *
 * A step can continue where the one before it ended. Each group opens its own page, so that it also works after a
 * failure.
 */
export function step(name: string, request: string, act: () => Promise<unknown>): void {
  it(`${name} (${request})`, async () => {
    await recover()
    responses.length = 0
    hasFailed = true
    const line = `^${request.replaceAll(/:\w+/g, '[^/?]+')}`
    if (fault) proxy?.fail(new RegExp(`${line}(\\?|$)`), fault)
    await act()
    const succeeded = new RegExp(fault ? line : `${line}: 2`)
    await expect
      .poll(() => proxy?.requests ?? responses, { timeout: stepLimit })
      .toContainEqual(expect.stringMatching(succeeded))
    expect(await page.locator('[data-sonner-toast][data-type=error]').allTextContents()).toEqual([])
    hasFailed = false
  })
}

/** Opens a page of the workspace, and waits for it, because the page before may have a button with the same name. */
export async function open(path: string): Promise<void> {
  const address = `/larkfield/${path}`
  await goTo(page, address)
  await page.locator(`html:is([data-page="${address}"], [data-page^="${address}?"])`).waitFor()
}

/**
 * The page without its dialogs. While a dialog is open, nothing in here is found by its role, so finding something also
 * proves that the dialog has closed.
 */
export const main = (): Locator => page.getByRole('main')
/** The topmost dialog. Closed popovers, which can stay in the document, don't count. */
export const dialog = (): Locator => page.locator('[role=dialog]:visible, [role=alertdialog]:visible').last()

/** The first button with this name. A text must be the whole name. */
export const button = (name: string | RegExp, place: Page | Locator = page): Locator =>
  place.getByRole('button', { name, exact: true }).first()
export const press = (name: string | RegExp, place?: Page | Locator): Promise<void> => button(name, place).click()
/** Presses a button in the question that an action asks before it deletes something. */
export const confirm = (name: string | RegExp): Promise<void> => press(name, page.getByRole('alertdialog'))
/** Chooses an entry of the open menu. */
export const choose = (name: string | RegExp): Promise<void> => page.getByRole('menuitem', { name }).first().click()
/** Chooses an entry of the open picker. */
export const pick = (name: string | RegExp): Promise<void> => page.getByRole('option', { name }).first().click()

/** Types into whatever has the focus. */
export const type = (text: string): Promise<void> => page.keyboard.type(text, { delay: 30 })
export const key = (name: string): Promise<void> => page.keyboard.press(name)
/** Clicks a field and types into it. */
export async function write(field: string, text: string): Promise<void> {
  await page.getByLabel(field, { exact: true }).click()
  await type(text)
}
/** Clicks a switch and waits until it has changed. */
export async function turn(name: string): Promise<void> {
  const checked = await page.getByRole('switch', { name }).isChecked()
  await page.getByRole('switch', { name }).click()
  await shown(page.getByRole('switch', { name, checked: !checked }))
}

export const shown = (element: Locator): Promise<void> => element.first().waitFor()
export const gone = (element: Locator): Promise<void> => element.first().waitFor({ state: 'detached' })
export const says = (text: string | RegExp): Promise<void> => shown(page.getByText(text))

/** The panel beside the page. */
export const sidebar = (): Locator => page.locator('[data-slot=space-panel]').first()
/** Presses a button that a row shows only while the pointer is on it. */
export async function pressOn(row: Locator, name: string | RegExp): Promise<void> {
  await row.hover()
  await press(name, row)
}
/** Drags an element below a row. */
export async function dragBelow(grip: Locator, row: Locator): Promise<void> {
  await row.scrollIntoViewIfNeeded()
  const [from, to] = [(await grip.boundingBox())!, (await row.boundingBox())!]
  const [x, y] = [from.x + from.width / 2, from.y + from.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + 14, { steps: 4 })
  await page.mouse.move(x, to.y + to.height - 8, { steps: 10 })
  await page.mouse.up()
}
