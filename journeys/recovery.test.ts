import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { expect, onTestFinished, test } from 'vitest'
import { type Application, startApplication } from './support/application.ts'
import { until } from './support/until.ts'

declare const desktopAPI: DesktopAPI

test('a broken settings file is named on screen, and nothing is sent until it is mended', async () => {
  const asked: string[] = []
  const server = createServer((request, response) => {
    asked.push(request.url ?? '')
    response.writeHead(503).end()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  const home = join(process.env['QUORVEL_STATE']!, 'broken-settings')
  const file = join(home, '.quorvel/desktop.json')
  mkdirSync(join(home, '.quorvel'), { recursive: true })
  writeFileSync(file, `{"schemaVersion": 1, "apiUrl": "${url}", "wsUrl": "${url}"}`)
  const application = await startApplication({ packaged: true, home })
  const page = await application.window()
  await page.getByText(`Invalid ${file}: Invalid desktop runtime config: wsUrl must use ws or wss`).waitFor()
  const requests = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).host),
  )
  expect(new Set(requests)).toEqual(new Set([new URL(page.url()).host]))
  await application.quit()
  expect(asked).toEqual([])

  const mended = { url, wsUrl: url.replace('http', 'ws'), appUrl: url }
  await application.startAgain({ server: mended })
  await until('a request to the server', () => asked.length)
})

/** Waits for the one question whether to reload, and answers it. */
async function reloadWhenAsked(application: Application): Promise<void> {
  const { messageBoxes } = await until('the question', async () => {
    const records = await application.shell.records()
    return records.messageBoxes.length > 0 && records
  })
  expect(messageBoxes).toHaveLength(1)
  await application.shell.answerMessageBox('Reload page')
}

test('a crashed page is loaded again, gets the link that came meanwhile, and is reported once', async () => {
  const application = await startApplication({ packaged: true })
  const note = join(application.userData, 'last-client-failure.json')
  await application.shell.crashPage((await application.state(await application.window())).id)
  const link = 'quorvel://open/issue?url=https%3A%2F%2Fteam.example%2Facme%2Fissues%2FABC-1'
  await application.startSecond([link])

  await reloadWhenAsked(application)
  const page = await application.window()
  // Nobody is signed in, so the page itself does not listen for links to issues yet.
  expect(await page.evaluate(() => new Promise((resolve) => desktopAPI.onIssueOpen(resolve)))).toBe(link)
  await application.quit()

  const next = await (await application.startAgain()).window()
  const failure = await next.evaluate(() => desktopAPI.getLastFreeze())
  expect(failure).toMatchObject({ kind: 'render-process-gone', context: { details: { reason: 'crashed' } } })
  await next.evaluate((ts) => desktopAPI.ackFreeze(ts), failure!.ts)
  expect(await next.evaluate(() => desktopAPI.getLastFreeze())).toBeNull()
  expect(existsSync(note)).toBe(false)
})

test('a hung page is loaded again, and its hang is noted', async () => {
  const application = await startApplication({ packaged: true, hangAfter: 500 })
  const page = await application.window()
  page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {}) // it never answers

  // A process that is stuck must end before its page can be loaded again.
  const ended = page.waitForEvent('crash')
  await reloadWhenAsked(application)
  await ended
  const reloaded = await application.window()
  expect(await reloaded.evaluate(() => desktopAPI.getLastFreeze())).toMatchObject({ kind: 'unresponsive' })
  expect((await application.shell.records()).messageBoxes).toHaveLength(1)
})
