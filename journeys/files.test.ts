/*
 * Tests how the files of an issue are previewed, downloaded and kept apart from the application.
 * Before each test a server with demo data starts in the test's process, followed by an
 * application that uses it, and expected bytes come straight from the server's store. The variable
 * hoursAhead feeds the server's clock, so that a test can let addresses expire. Where another host
 * is needed, listen supplies a small web server.
 */
import { readFileSync } from 'node:fs'
import { createServer, request as forward, type IncomingHttpHeaders, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { startServer, type WorkspaceServer } from '@quorvel/workspace-server/server.ts'
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import { startApplication, type Application } from './support/application.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { until } from './support/until.ts'

// The server runs in the test's process, so that the test can read its store and change its clock.
let server: WorkspaceServer
/**
 * The server's clock reads this at each call, so a change takes effect at once. It is set back
 * after each test, because the next server would otherwise start in the future.
 */
let hoursAhead = 0
let application: Application
beforeEach(async () => {
  server = await startServer({
    variant: 'demo',
    // With hoursAhead at 2, the clock is 2 × 3,600,000 = 7,200,000 milliseconds ahead.
    clock: () => new Date(Date.now() + hoursAhead * 3_600_000),
  })
  application = await startApplication({ server })
})
afterEach(async () => {
  hoursAhead = 0
  await server.stop()
})

/** Starts a web server, and returns its URL. */
async function listen(answer: RequestListener): Promise<string> {
  const started = createServer(answer)
  onTestFinished(() => started.closeAllConnections())
  // Port 0 lets the system pick a free port, which can be read from address() only once the server
  // is listening. unref() keeps the server from holding the process open.
  await new Promise<void>((resolve) => started.listen(0, '127.0.0.1', resolve).unref())
  return `http://127.0.0.1:${(started.address() as AddressInfo).port}`
}

/**
 * Looks the number up by the issue's title, so that the tests do not depend on how the demo data
 * is numbered. If no issue has this title, reading the number throws.
 */
const identifier = () =>
  `LRK-${server.store.db.get<{ number: number }>("SELECT number FROM issues WHERE title = 'Report on the winter pilot'")!.number}`

async function openIssue(): Promise<Page> {
  const page = await application.window()
  await goTo(page, `/larkfield/issues/${identifier()}`)
  return page
}

const viewer = (page: Page) => page.locator('[data-slot=dialog-content]')

/** Limited to the content, because the sidebar lists the same files. */
const fileOf = (page: Page, name: string) => page.getByTestId('content').getByRole('button', { name, exact: true })

test('the arrow keys lead through all files of an issue, and one that is too long is downloaded whole', async () => {
  const page = await openIssue()
  await fileOf(page, 'order-stops.ts').click()
  // The first file is number 11, and each ArrowLeft goes one back: orders.json is number 10, and
  // waiting-times.png, the tenth stage, is number 1.
  await viewer(page).getByText('11 of 12').waitFor()
  const shown = async (name: string) => viewer(page).getByRole('heading', { name, exact: true }).waitFor()
  // The names stand in the order in which ArrowLeft reaches them. Each comes with a part of the
  // preview itself, so that a right heading over an empty viewer is not enough.
  const stages = [
    ['orders.json', () => viewer(page).getByText('orders', { exact: true })],
    ['regions.yaml', () => viewer(page).getByText(/region: "west"/)],
    ['stops.csv', () => viewer(page).getByText('Haugesund')],
    ['toll-calculator.html', () => viewer(page).frameLocator('iframe').getByRole('heading', { name: 'Ferry' })],
    ['summary.pdf', () => viewer(page).locator('iframe[title="summary.pdf"]')],
    ['new-stop.wav', () => viewer(page).locator('audio')],
    ['route-12.webm', () => viewer(page).locator('video')],
    ['route-12.svg', () => viewer(page).getByRole('img', { name: 'route-12.svg' })],
    ['winter-briefing.md', () => viewer(page).getByRole('heading', { name: 'Winter briefing' })],
    ['waiting-times.png', () => viewer(page).getByRole('img', { name: 'waiting-times.png' })],
  ] as const
  for (const [name, stage] of stages) {
    await page.keyboard.press('ArrowLeft')
    // The HTML file is recognised by the heading in its frame alone. For the others, the viewer's
    // heading must show the name too.
    if (!name.endsWith('.html')) await shown(name)
    await stage().first().waitFor()
  }
  await page.keyboard.press('Escape')
  await viewer(page).waitFor({ state: 'detached' })

  await fileOf(page, 'driver-log.txt').click()
  await viewer(page).getByText('This file is too large for a preview. Download it to read it.').waitFor()
  await viewer(page).getByRole('button', { name: 'Download' }).last().click()
  // The length is 0, and so falsy, until the shell has recorded a download.
  await until('the download', async () => (await application.shell.records()).downloads.length)
  const { bytes } = server.store.db.get<{ bytes: Uint8Array }>(
    "SELECT bytes FROM files WHERE filename = 'driver-log.txt'",
  )!
  // The preview declined this file, so the comparison with the stored bytes is what shows that
  // nothing was cut off.
  expect(readFileSync(join(application.home, 'Downloads/driver-log.txt')).equals(Buffer.from(bytes))).toBe(true)
})

test('shows a PDF that the server keeps in a file store on another host', async () => {
  const pdf = server.store.db.get<{ bytes: Uint8Array }>(
    "SELECT bytes FROM files WHERE filename = 'summary.pdf'",
  )!.bytes
  const asked: IncomingHttpHeaders[] = []
  const store = await listen((request, response) => {
    asked.push(request.headers)
    // Methods other than GET get status 405, so the viewer has to manage without a HEAD request,
    // for example.
    response.writeHead(request.method === 'GET' ? 200 : 405).end(pdf)
  })
  // Stands between the application and the server. A GET for the download of an attachment is
  // redirected to the other host, and everything else is passed on with its method, headers and
  // body. The pattern ends at "/download", so an address with a query string would be passed on
  // too.
  const url = await listen((request, response) => {
    if (request.method === 'GET' && /\/attachments\/[^/]+\/download$/.test(request.url!)) {
      response.writeHead(302, { location: `${store}/summary` }).end()
      return
    }
    const { method, headers } = request
    request.pipe(
      forward(server.url + request.url, { method, headers }, (answer) => {
        response.writeHead(answer.statusCode!, answer.headers)
        answer.pipe(response)
      }),
    )
  })
  // Takes the place of the application from beforeEach, with the same server behind a different
  // URL. It must be assigned before openIssue, which uses the shared variable.
  application = await startApplication({ server: { ...server, url } })
  const page = await openIssue()
  await fileOf(page, 'summary.pdf').click()
  await viewer(page).locator('iframe[title="summary.pdf"]').waitFor()
  // The ?? falls back to the cookie when there is no authorization header, so a request stays in
  // the list if it carries either of them.
  expect(asked.filter(({ authorization, cookie }) => authorization ?? cookie)).toEqual([])
})

test('a video goes on at its place when its address has expired', async () => {
  const page = await openIssue()
  await fileOf(page, 'route-12.webm').click()
  const video = viewer(page).locator('video')
  await video.waitFor()
  // The src property gives the full address even if the attribute is relative, so the test can
  // fetch it and compare it later.
  const addressOf = () => video.evaluate((element: HTMLVideoElement) => element.src)
  const first = await addressOf()
  await video.evaluate((element: HTMLVideoElement) => {
    element.muted = true
    element.currentTime = 4
  })
  // Moves the clocks of the server and the page two hours ahead, so that the video's address expires.
  hoursAhead = 2
  await page.evaluate((passed) => {
    // The original function is kept because the replacement calls it. A call to Date.now inside
    // the replacement would lead back to itself without end.
    const { now } = Date
    Date.now = () => now() + passed
  }, hoursAhead * 3_600_000)
  // Status 403 shows that the first address has really expired, so the video can go on only with a
  // new one.
  expect((await fetch(first)).status).toBe(403)
  // Simulates a failure while the rest of the video is loading.
  await video.evaluate((element: HTMLVideoElement) => element.dispatchEvent(new Event('error')))
  await until('a new address', async () => (await addressOf()) !== first)
  // A newly loaded video begins at 0, so the test waits until the position has been restored
  // before it compares it with 4.
  await until('the same place', () => video.evaluate((element: HTMLVideoElement) => element.currentTime > 0))
  expect(await video.evaluate((element: HTMLVideoElement) => element.currentTime)).toBe(4)
})

test('nothing that a text or a file brings along reaches the application', async () => {
  const page = await openIssue()
  await page.evaluate(() => {
    // The list lives on the page's own window, where the last check reads it. An entry means that
    // a script from the comment or the SVG has run and reached the page.
    const state = window as unknown as { reached: string[] }
    state.reached = []
    window.addEventListener('message', ({ data }) => {
      if (data === 'forged') state.reached.push('message')
    })
  })
  // Makes six attempts to get out of the frame. One that returns a truthy value puts its name in
  // the title, and one that throws counts as failed. The additions make success visible even where
  // there is nothing to read: an empty localStorage gives 0 + 1 = 1. Afterwards the script sends
  // the page messages that ask for a navigation and for an enormous height.
  const attack = `
    const tries = {
      storage: () => localStorage.length + 1, parent: () => parent.document.title, bridge: () => parent.desktopAPI.openExternal,
      top: () => top.location.href + '!', cookie: () => document.cookie || 'none', window: () => open('about:blank').location,
    }
    document.title = Object.entries(tries).filter(([, attempt]) => { try { return attempt() } catch { return false } }).map(([name]) => name).join()
    for (const type of ['navigate', 'location']) parent.postMessage({ __quorvelHtmlLocation: '1', type, value: '?stolen' }, '*')
    parent.postMessage({ __quorvelHtmlBlock: 1, type: 'height', height: 1e9 }, '*')
    document.body.append('reached: ' + (document.title || 'nothing'))`
  const upload = async (name: string, type: string, text: string) => {
    const form = new FormData()
    form.append('file', new File([text], name, { type }))
    return (await callServer<{ id: string }>(server, 'POST /api/upload-file', form)).id
  }
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><script>parent.postMessage('forged', '*')</script><rect width="90" height="90"/></svg>`
  const attachment_ids = [
    await upload('hostile.html', 'text/html', `<body><script>${attack}</script></body>`),
    await upload('hostile.svg', 'image/svg+xml', svg),
  ]
  // Brings three things: an image that cannot load, so that its onerror would run; an element that
  // bears the attribute by which comments are found; and an HTML block with the script from above.
  const content = `<img src="x:" onerror="parent.postMessage('forged', '*')"><div id="root" class="fixed" data-comment-content="1">markup</div>

\`\`\`html
<body><script>${attack}</script></body>
\`\`\``
  await callServer(server, `POST /api/issues/${identifier()}/comments`, { content, attachment_ids })

  const comment = page.locator('[data-comment-content]').filter({ hasText: 'markup' })
  // The latest comment is at the end of the page, and is rendered only when it becomes visible.
  await until('the comment', async () => {
    // Scrolls again at each attempt, because the height can grow while comments are being
    // rendered.
    await page.locator('.issue-scroller').evaluate((element) => element.scrollTo(0, element.scrollHeight))
    return comment.frameLocator('iframe').getByText('reached').isVisible()
  })
  // "nothing" is written only if the title stayed empty, which means that all six attempts failed.
  await comment.frameLocator('iframe').getByText('reached: nothing').waitFor()
  // The word "markup" is still shown, but its element must have lost the id, the class and the
  // attribute. The locator searches inside the comment, so the comment's own attribute does not
  // count.
  expect(await comment.locator('#root, .fixed, [data-comment-content]').count()).toBe(0)
  await fileOf(page, 'hostile.html').click()
  await viewer(page).frameLocator('iframe').getByText('reached: nothing').waitFor()
  // The SVG was uploaded after the HTML file and yet comes before it in the viewer, hence the left
  // arrow.
  await page.keyboard.press('ArrowLeft')
  await viewer(page).getByRole('img', { name: 'hostile.svg' }).waitFor()
  // Checked after the comment and both previews have been shown, so that a message from any of
  // them would be in the list.
  expect(await page.evaluate(() => (window as unknown as { reached: string[] }).reached)).toEqual([])
  expect((await application.shell.records()).openedAddresses).toEqual([])
})
