/*
 * Starts a small application and looks at it from three sides: inside its pages, through the log
 * its main process keeps, and through the shell's own records. Pages talk to the main process over
 * the global `bridge`, and `bridge.call('told')` gives back the log as arrays that begin with a
 * kind. `heard` waits for an entry of one kind, which is how most events are checked.
 * `application.shell` holds what would otherwise reach the system, such as opened addresses and
 * message boxes, and also plays the system's or the person's part.
 */
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { until } from './support/until.ts'

/** Tests the stand-in for Electron with a small main process, so that the other journeys can rely on it. */
const main = join(places.root, 'standins/desktop-shell/fixture/main/index.js')

interface Bridge {
  first: unknown
  greeting: string
  tell(value: unknown): void
  ask(value: unknown): Promise<unknown>
  askAtOnce(value: unknown): { value: unknown; told: number }
  call(name: string, value?: unknown): Promise<unknown>
  onPush(callback: (value: unknown) => void): () => void
}
/**
 * Exists only inside the page. Code may use it in functions given to `evaluate`; anywhere else it
 * compiles but throws when run.
 */
declare const bridge: Bridge

const toldBy = (page: Page) => page.evaluate(() => bridge.call('told')) as Promise<unknown[][]>
/**
 * Gives back the first entry of that kind, and the log is read from its start each time. A second
 * event of the same kind in one test would therefore be answered with the first entry.
 */
const heard = (page: Page, kind: string) =>
  until(`"${kind}"`, async () => (await toldBy(page)).find(([name]) => name === kind))

test('messages of all kinds arrive whole and in order, in two windows', async () => {
  const application = await startApplication({ main })
  const page = await application.window()
  expect(await page.evaluate(() => [bridge.greeting, bridge.first])).toEqual([
    '--greeting=hello',
    { value: 'at start', told: 0 },
  ])

  // This function runs in the page and can't reach variables of the test. Types and special values
  // are checked there and come back as plain data, so that the way back through `evaluate` can't
  // blur the result.
  const result = await page.evaluate(async () => {
    const pushed: unknown[] = []
    const stop = bridge.onPush((value) => pushed.push(value))
    // Sends 0 to 19 without waiting in between, then blocks on a request, to show whether that
    // request can overtake them.
    for (let number = 0; number < 20; number++) bridge.tell(number)
    const before = bridge.askAtOnce(undefined)
    const bytes = (await bridge.ask(new Uint8Array([0, 255, 7]))) as Uint8Array
    // JSON would lose all of this: the map would become an empty object, `undefined` in an array
    // `null`, and -0 would become 0.
    const map = (await bridge.ask(new Map([['a', [new Date(5), undefined, -0]]]))) as Map<string, unknown[]>
    // Ends listening before the failing request, so `pushed` holds only what arrived up to here,
    // which must be exactly two messages.
    stop()
    const failure = await bridge.ask('fail').catch((error: Error) => error.message)
    const entry = map.get('a')!
    return {
      pushed,
      told: before.told,
      isUndefined: before.value === undefined,
      bytes: [bytes instanceof Uint8Array, ...bytes],
      map: [(entry[0] as Date).getTime(), entry.length, Object.is(entry[2], -0)],
      failure,
      isolated: typeof (globalThis as { require?: unknown }).require,
    }
  })
  expect(result).toEqual({
    pushed: ['before the answer', 'before the answer'],
    told: expect.any(Number),
    isUndefined: true,
    bytes: [true, 0, 255, 7],
    map: [5, 3, true],
    failure: expect.stringContaining('as wished'),
    isolated: 'undefined',
  })
  // The blocking request must be answered only after all messages that were sent before it.
  expect(result.told).toBeGreaterThanOrEqual(20)
  const tells = (await toldBy(page)).filter(([name]) => name === 'tell')
  // Compares the whole list, so a lost, doubled or swapped message fails: the entry at index 7
  // must be `['tell', 7, true]`.
  expect(tells).toEqual(Array.from({ length: 20 }, (_, number) => ['tell', number, true]))

  const second = await application.nextWindow(() => page.evaluate(() => bridge.call('open')))
  await until('the focus', async () => (await application.state(second)).isFocused)
  expect((await application.state(page)).isFocused).toBe(false)
  await page.evaluate(() => localStorage.setItem('shared', 'yes'))
  expect(await second.evaluate(() => localStorage.getItem('shared'))).toBe('yes')
})

test('a page cannot leave nor open windows, and the shell sees its keys and right-clicks first', async () => {
  const application = await startApplication({ main })
  const page = await application.window()
  await page.click('#away')
  expect(await heard(page, 'navigate')).toEqual(['navigate', 'https://away.example/'])

  expect(await page.evaluate(() => open('https://scripted.example/'))).toBeNull()
  await page.click('#new')
  await page.click('#form')
  await page.frameLocator('#frame').locator('a').click()
  // `until` passes on the value that ended the wait, here the records. The four addresses come
  // from the script, the link, the form and the frame; the one behind `#away` was reported as
  // `navigate` and must not be among them.
  const { openedAddresses } = await until('all addresses', async () => {
    const records = await application.shell.records()
    return records.openedAddresses.length === 4 && records
  })
  const hosts = openedAddresses.map((address) => new URL(address).host)
  // Compared as sets, because the order in which the addresses arrive doesn't matter.
  expect(new Set(hosts)).toEqual(new Set(['scripted.example', 'new.example', 'form.example', 'frame.example']))
  // Runs in the frame's document, so this is the title of the frame and not of the page. The
  // expected value is the word `undefined` as text.
  expect(
    await page
      .frameLocator('#frame')
      .locator('a')
      .evaluate(() => document.title),
  ).toBe('undefined')
  expect(page.url()).toBe('http://app.localhost/index.html')
  expect(await application.windows()).toHaveLength(1)

  await page.keyboard.press('Control+w')
  await heard(page, 'key')
  // A digit that the application doesn't handle must reach the page.
  await page.evaluate(() => addEventListener('keydown', ({ key }) => void (document.body.dataset['key'] = key)))
  await page.locator('#field').press('Control+3')
  await page.locator('body[data-key="3"]').waitFor({ state: 'attached' })
  await page.keyboard.press('Control+=')
  // Electron scales by 1.2 to the power of the level, so level 0.5 gives about 1.095. From a ratio
  // of 1, the limit of 1.05 lies between the old and the new value.
  await until('the zoom', () => page.evaluate(() => devicePixelRatio > 1.05))
  expect((await application.state(page)).zoomLevel).toBe(0.5)

  // The `menu` entry carries the selected text, so the selection has to exist before the
  // right-click.
  await page.locator('#field').selectText()
  await page.click('#field', { button: 'right' })
  expect(await heard(page, 'menu')).toEqual(['menu', '', 'some text', true])
})

test('windows keep their place, and close only when the application agrees', async () => {
  const application = await startApplication({ main })
  const page = await application.window()
  await application.move(page, { x: 50, y: 40, width: 100, height: 700 })
  // The requested width of 100 is raised to 400, the least this window allows, while position and
  // height are taken as asked.
  expect((await application.state(page)).bounds).toEqual({ x: 50, y: 40, width: 400, height: 700 })
  await until('the title', async () => (await application.state(page)).title === 'Shell fixture')
  await until('the new size', () => page.evaluate(() => innerWidth === 400))

  await application.shell.reshapeWindow((await application.state(page)).id, 'maximize')
  await heard(page, 'maximize')
  const { normalBounds, bounds } = await application.state(page)
  // While maximized, `normalBounds` keeps the earlier width of 400 and only `bounds` grows to
  // 1600.
  expect([normalBounds.width, bounds.width]).toEqual([400, 1600])

  await page.evaluate(() => bridge.call('may-close', false))
  await application.close(page)
  // Waits until the application has been asked, because the window would also still be there if
  // the request had not arrived yet.
  await heard(page, 'close')
  expect(await application.windows()).toHaveLength(1)
  await page.evaluate(() => bridge.call('may-close', true))
  await application.close(page)
  // Closing the last window ends the whole application, with exit code 0.
  expect(await application.ended).toBe(0)
})

test('a second start hands its arguments over; a killed one leaves the profile usable', async () => {
  const application = await startApplication({ main })
  const page = await application.window()
  await page.evaluate(() => localStorage.setItem('kept', 'yes'))
  // The second process must end by itself with 0, after its argument has reached the first one.
  expect(await application.startSecond(['quorvel://issue/1'])).toBe(0)
  expect(await heard(page, 'second')).toEqual(['second', 'quorvel://issue/1'])
  // Ends the process without an orderly quit. Whatever it leaves behind, such as a lock, must not
  // keep the next start from opening its window and quitting normally.
  await application.kill()
  const again = await application.startAgain()
  expect(await (await again.window()).title()).toBe('Shell fixture')
  expect(await again.quit()).toBe(0)
})

test('a crashed page is offered a reload, a hung one is noticed', async () => {
  const application = await startApplication({ main, hangAfter: 700 })
  const page = await application.window()
  const { id } = await application.state(page)
  await application.shell.crashPage(id)
  // A length of 0 counts as not yet, so this waits for the first message box.
  await until('the question', async () => (await application.shell.records()).messageBoxes.length)
  await application.shell.answerMessageBox('Reload')
  const reloaded = await application.window()
  await reloaded.waitForSelector('h1')
  expect(await heard(reloaded, 'gone')).toEqual(['gone', 'crashed'])

  // Blocks the page for 5000 ms, far beyond the 700 ms of `hangAfter`. The log can be read only
  // once the loop is over, because `heard` asks through this same page; by then the entry about
  // the hang is already in it.
  await reloaded.evaluate(() => {
    const end = Date.now() + 5000
    while (Date.now() < end);
  })
  await heard(reloaded, 'unresponsive')
  await heard(reloaded, 'responsive')
})

test('notifications, the clipboard, requests and downloads go through the application', async () => {
  const application = await startApplication({ main })
  const page = await application.window()
  expect(await page.evaluate(() => bridge.call('copy', 'from the menu'))).toBe('from the menu')
  await page.locator('#field').fill('')
  await page.keyboard.press('Control+v')
  await expect.poll(() => page.inputValue('#field')).toBe('from the menu')

  await page.evaluate(() => bridge.call('notify'))
  const { notifications } = await application.shell.records()
  // An array given to `toMatchObject` must have the same length, so exactly one notification may
  // have been recorded.
  expect(notifications).toMatchObject([{ options: { title: 'News', body: 'Something came' }, shown: true }])
  await application.shell.touchNotification(notifications[0]!.id, 'click')
  await heard(page, 'clicked')
  await application.shell.refuseNotifications()
  await page.evaluate(() => bridge.call('notify'))
  expect(await heard(page, 'failed')).toEqual(['failed', 'The system refused it'])

  // A server without CORS support, which rejects preflight requests.
  const sockets: unknown[] = []
  const server = createServer(({ method }, response) =>
    response.writeHead(method === 'OPTIONS' ? 405 : 200).end('answer'),
  )
  // Notes the origin of each WebSocket request, then drops the connection. The resulting `error`
  // event is what `connect` waits for, so failing is the expected end here.
  server.on('upgrade', ({ headers }, socket) => {
    sockets.push(headers.origin)
    socket.destroy()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  // The `authorization` header makes a browser ask with a preflight request first, which this
  // server answers with 405. The page gets the text only if the shell lets the request through
  // regardless.
  const read = (url: string) =>
    fetch(url, { headers: { authorization: 'Bearer secret' } }).then((answer) => answer.text())
  expect(await page.evaluate(read, address)).toBe('answer')

  const connect = (url: string) =>
    new Promise<void>((resolve) => new WebSocket(url).addEventListener('error', () => resolve()))
  const socketAddress = address.replace('http', 'ws')
  await page.evaluate(connect, `${socketAddress}ws?token=1`)
  await page.evaluate(connect, `${socketAddress}other`)
  // The connections are made one after the other, so the order is fixed: the one to `/ws` with a
  // token arrives without an origin, the other with that of the page.
  expect(sockets).toEqual([undefined, 'http://app.localhost'])

  await page.evaluate(() => {
    const file = URL.createObjectURL(new Blob(['1,2']))
    Object.assign(document.createElement('a'), { href: file, download: 'made.csv' }).click()
  })
  // The file is read only after the shell has recorded the download, since the click returns
  // before anything is written.
  await until('the download', async () => (await application.shell.records()).downloads.length)
  expect(readFileSync(join(application.home, 'Downloads/made.csv'), 'utf8')).toBe('1,2')
})
