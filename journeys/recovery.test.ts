import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { expect, onTestFinished, test } from 'vitest'
import { type Application, freshHome, startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { accountButton, goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

declare const desktopAPI: DesktopAPI

/** Starts a server and returns its URLs. It stops when the test ends. */
async function listen(answer: (request: IncomingMessage, response: ServerResponse) => void) {
  const server = createServer(answer)
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return { url, wsUrl: url.replace('http', 'ws') }
}

test('a broken settings file is named on screen, and nothing is sent until it is mended', async () => {
  const asked: string[] = []
  const server = await listen((request, response) => {
    asked.push(request.url ?? '')
    response.writeHead(503).end()
  })

  const home = freshHome()
  const file = join(home, '.quorvel/desktop.json')
  mkdirSync(join(home, '.quorvel'), { recursive: true })
  writeFileSync(file, `{"schemaVersion": 1, "apiUrl": "${server.url}", "wsUrl": "${server.url}"}`)
  const application = await startApplication({ packaged: true, home })
  const page = await application.window()
  await page.getByText(`Invalid ${file}: Invalid desktop runtime config: wsUrl must use ws or wss`).waitFor()
  const requests = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).host),
  )
  expect(new Set(requests)).toEqual(new Set([new URL(page.url()).host]))
  await application.quit()
  expect(asked).toEqual([])

  await application.startAgain({ server })
  await until('a request to the server', () => asked.length)
})

/** Waits for the prompt to reload the page and confirms it. */
async function reloadWhenAsked(application: Application): Promise<void> {
  const { messageBoxes } = await until('the question', async () => {
    const records = await application.shell.records()
    return records.messageBoxes.length > 0 && records
  })
  expect(messageBoxes).toHaveLength(1)
  await application.shell.answerMessageBox('Reload page')
}

test('a crashed page is loaded again, gets the link that came meanwhile, and is reported once', async () => {
  const reports: string[] = []
  let announce = () => {}
  const isAnnounced = new Promise<void>((resolve) => (announce = resolve))
  const server = await listen(async (request, response) => {
    const body = Buffer.concat(await request.toArray())
    if (request.url?.startsWith('/e/')) reports.push(gunzipSync(body).toString())
    if (request.method === 'GET') await isAnnounced
    response.end(JSON.stringify({ posthog_key: 'project', posthog_host: server.url }))
  })
  const application = await startApplication({ packaged: true, server })
  const note = join(application.userData, 'last-client-failure.json')
  const first = await application.window()
  // This listener must be gone after the reload.
  await first.evaluate(() => void desktopAPI.onIssueOpen(() => {}))
  await application.shell.crashPage((await application.state(first)).id)
  const link = 'quorvel://open/issue?url=https%3A%2F%2Fteam.example%2Facme%2Fissues%2FABC-1'
  await application.startSecond([link])

  await reloadWhenAsked(application)
  const page = await application.window()
  // Nobody is signed in, so the application's own code doesn't listen for these links yet.
  expect(await page.evaluate(() => new Promise((resolve) => desktopAPI.onIssueOpen(resolve)))).toBe(link)
  await application.quit()

  const next = await (await application.startAgain()).window()
  const failure = await next.evaluate(() => desktopAPI.getLastFreeze())
  expect(failure).toMatchObject({ kind: 'render-process-gone', context: { details: { reason: 'crashed' } } })
  // Analytics ignores browsers that are controlled by a test, so this hides that. It starts only after the server has enabled
  // it.
  await next.evaluate(() => {
    const person = { userAgent: 'Chrome', userAgentData: undefined, webdriver: false }
    for (const [name, value] of Object.entries(person)) Object.defineProperty(navigator, name, { value })
  })
  announce()
  const crashes = () => reports.filter((report) => report.includes('"client_crash"'))
  await until('the report', () => crashes().length)
  // The record is deleted ten seconds after the report was sent.
  await until('the note to go', () => !existsSync(note))
  expect(crashes()).toHaveLength(1)
})

test('a hung page is loaded again, and its hang is noted', async () => {
  const application = await startApplication({ packaged: true, hangAfter: 3000 })
  const page = await application.window()
  page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {}) // the page hangs, so this never resolves

  // A hung process has to end before the page can be reloaded.
  const ended = page.waitForEvent('crash')
  await reloadWhenAsked(application)
  await ended
  const reloaded = await application.window()
  expect(await reloaded.evaluate(() => desktopAPI.getLastFreeze())).toMatchObject({ kind: 'unresponsive' })
  expect((await application.shell.records()).messageBoxes).toHaveLength(1)
})

test('a page that does not exist or can not be shown leaves the window around it as it was', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  const rail = accountButton(page)
  await goTo(page, '/larkfield/docs/a/b/c')
  await page.getByRole('alert').getByText('/larkfield/docs/a/b/c').waitFor()
  expect(await rail.isVisible()).toBe(true)
  await page.locator('[data-slot=space-panel]').getByRole('heading', { name: 'Documents' }).waitFor()
  await page.getByRole('button', { name: 'Go to issues' }).click()
  await page.getByRole('tab', { name: 'Issues' }).waitFor()

  // Makes the code of the usage page fail to load. The reload is needed because the code may have been loaded in
  // advance.
  await page.route('**/usage-*.js', (route) => route.abort())
  await page.reload()
  await goTo(page, '/larkfield/usage')
  await page.getByText('Could not show this tab').waitFor()
  expect(await rail.isVisible()).toBe(true)
  await page.unroute('**/usage-*.js')
  await page.getByRole('button', { name: 'Reload tab' }).click()
  await page.getByRole('heading', { name: 'Usage' }).waitFor()
})

test('keeps rail and panel standing while the code of a new tab is on its way', async () => {
  const page = await (await startApplication({ server: await startServer() })).window()
  await accountButton(page).waitFor()
  let arrive!: () => void
  const arrival = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/projects-*.js', (route) => arrival.then(() => route.continue()))
  await page.reload()
  const panel = await page.locator('[data-slot=space-panel]').elementHandle()

  await goTo(page, '/larkfield/projects', 'foreground-tab')
  await page.getByRole('tab', { name: 'Projects', selected: true }).waitFor()
  arrive()
  await page.getByRole('main').getByRole('heading', { name: 'Projects' }).first().waitFor()
  expect(await panel.evaluate(({ isConnected }) => isConnected)).toBe(true)
})

test('after a power cut, what was typed is still there, and what was sent is not offered again', async () => {
  const server = await startServer()
  let application = await startApplication({ server })
  let page = await application.window()
  await cardOf(page, 'Webhook retries stop after the first 500').click()
  const composer = () => page.locator('[data-qv=comment-composer]').getByRole('textbox')
  const cutPower = async () => {
    // The storage is written every two seconds.
    await page.waitForTimeout(4000)
    await application.cutPower()
    application = await application.startAgain()
    page = await application.window()
  }
  await composer().click()
  await page.keyboard.type('Tested, works.', { delay: 50 })
  await cutPower()
  await composer().getByText('Tested, works.').click()
  await page.keyboard.press('Control+Enter')
  await expect.poll(() => composer().textContent()).toBe('')
  await cutPower()
  await page.getByText('Tested, works.').waitFor()
  expect(await composer().textContent()).toBe('')
})
