/*
 * Checks that the page of one issue keeps what people read and wrote there. Changed words must
 * reach another window and the server, the scroll position must survive a visit elsewhere, and
 * typed text must outlast a reload, failed requests and a competing change. Two tests block live
 * editing and then control the regular requests that match WRITES. The block must be in place
 * before the issue is opened or reloaded, because the page would otherwise edit live and not send
 * them.
 */
import type { Page } from 'playwright'
import { beforeEach, expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
beforeEach(async () => void (server = await startServer()))

const IDENTIFIER = 'LRK-482'
const TITLE = 'Offline edits are lost when two tabs sync at once'

const start = async () => {
  const application = await startApplication({ server })
  return { application, page: await application.window() }
}
/**
 * The whole inner address becomes a single query value, so its slashes are encoded:
 * /larkfield/issues becomes %2Flarkfield%2Fissues. This is a function because the server, and with
 * it the URL, changes before each test.
 */
const address = () => `quorvel://open/issue?url=${encodeURIComponent(`${server.url}/larkfield/issues/${IDENTIFIER}`)}`

const titleOf = (page: Page) => page.locator('.issue-page [role=textbox]').first()
const descriptionOf = (page: Page) => page.getByRole('textbox', { name: 'Description' })

/**
 * A single star stops at a slash. The pattern matches /api/issues/LRK-482, but not
 * /api/issues/LRK-482/comments.
 */
const WRITES = '**/api/issues/*'
/** Blocks live editing. The page then saves descriptions with regular requests. */
const withoutLiveEditing = (page: Page) => page.route('**/collab-ticket', (route) => route.abort())
/**
 * The click may put the caret anywhere in the text, so Control+End moves it to the end. The checks
 * for how a description ends depend on this.
 */
const typeAtEnd = async (page: Page, text: string) => {
  await descriptionOf(page).click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type(text)
}

interface Texts {
  title: string
  description: string
}

const stored = () => callServer<Texts>(server, `GET /api/issues/${IDENTIFIER}`)

it('opens an issue by click and by address, and carries changed words to another window', async () => {
  const [mine, theirs] = await Promise.all([start(), start()])
  await cardOf(mine.page, TITLE).click()
  // Starts the application once more with the address as its argument. The window that is already
  // open has to show the issue, as the loop below reads that one.
  await theirs.application.startSecond([address()])
  for (const { page } of [mine, theirs]) {
    await expect.poll(() => titleOf(page).textContent()).toBe(TITLE)
    await descriptionOf(page).waitFor()
  }

  await titleOf(mine.page).fill('Edits made offline are kept')
  await mine.page.keyboard.press('Enter')
  await until(
    'the new title in the other window',
    async () => (await titleOf(theirs.page).textContent()) === 'Edits made offline are kept',
  )

  await typeAtEnd(mine.page, ' Both edits stay.')
  await descriptionOf(theirs.page).getByText('Both edits stay.').waitFor()
  await expect.poll(stored).toMatchObject({
    title: 'Edits made offline are kept',
    description: expect.stringMatching(/Both edits stay\.$/),
  })
})

it('comes back to an issue where its reader was, in the very first picture', async () => {
  const { application, page } = await start()
  await application.move(page, { height: 600 })
  await cardOf(page, TITLE).click()
  await page.locator('[data-comment-content]').first().waitFor()
  await page.getByText('Log every dropped edit').waitFor() // the last part above the comments has loaded
  const scroller = page.locator('.issue-scroller')
  // The listener runs in the browser and writes to an object there, which the handle makes
  // readable from here. As scrollend fires when scrolling has stopped, the object holds the place
  // of rest and no offset from the movement.
  const reading = await scroller.evaluateHandle((own) => {
    const place = { top: 0 }
    own.addEventListener('scrollend', () => (place.top = own.scrollTop))
    return place
  })
  const restedAt = () => reading.evaluate(({ top }) => top)
  await page.keyboard.press('PageDown')
  // The value stays 0 until the first scrollend, so this waits for a scroll that has moved the
  // page and ended.
  await until('the key to scroll the page', restedAt)
  const headerTitle = page.locator('.issue-header-title')
  await expect.poll(() => headerTitle.evaluate((element) => getComputedStyle(element).opacity)).toBe('1')

  await page.keyboard.press('Control+,')
  // The old scroller must be gone first. Otherwise the watcher below would find it and report its
  // offset.
  await scroller.waitFor({ state: 'detached' })
  // The promise is wrapped in an object because evaluateHandle waits for a promise that is
  // returned directly. It would then wait for a scroller that appears only after the key press
  // below.
  const watched = await page.evaluateHandle(() => ({
    firstOffset: new Promise<number>((resolve) => {
      const look = () => {
        const shown = document.querySelector('.issue-scroller')
        if (!shown) return requestAnimationFrame(look)
        // Resize observers run after layout and before paint.
        return new ResizeObserver(() => resolve(shown.scrollTop)).observe(shown)
      }
      look()
    }),
  }))
  await page.keyboard.press('Control+1')
  // The first scroller has left the document, but the handle still reaches its last offset. The
  // new one must have the same offset before its first paint, not after a visible jump.
  expect(await watched.evaluate(({ firstOffset }) => firstOffset)).toBe(await restedAt())
})

it('loses no word to a reload or to a server that is away', async () => {
  const { page } = await start()
  await cardOf(page, TITLE).click()
  await typeAtEnd(page, ' Typed before the reload.')
  // The route stays in force across the reload. The reloaded page gets no ticket and has to save
  // by regular requests.
  await withoutLiveEditing(page)
  await page.reload()
  await until('the words typed before the reload', async () =>
    (await stored()).description.endsWith('Typed before the reload.'),
  )

  // Only changes fail. Reading still works, so the page can show the issue and report that it
  // isn't saved.
  await page.route(WRITES, (route) => (route.request().method() === 'PATCH' ? route.abort() : route.continue()))
  await typeAtEnd(page, ' Typed without a server.')
  await page.getByText('Not saved yet').waitFor()
  // The server is within reach again before the reload, and the unsaved words must survive it to
  // be sent.
  await page.unroute(WRITES)
  await page.reload()
  await expect
    .poll(async () => (await stored()).description)
    .toMatch(/Typed before the reload\. Typed without a server\.$/)
})

it('keeps the words of whoever writes at the same time as somebody else', async () => {
  const { page } = await start()
  await withoutLiveEditing(page)
  await cardOf(page, TITLE).click()
  await descriptionOf(page).waitFor()
  let isOvertaken = false
  // Holds back the page's first PATCH until another description is stored, so that the page's
  // change arrives second. The flag is set before the wait, so a further PATCH in the meantime
  // passes without another overwrite. The call from here doesn't run through the page and isn't
  // caught by this route.
  await page.route(WRITES, async (route) => {
    if (route.request().method() === 'PATCH' && !isOvertaken) {
      isOvertaken = true
      await callServer(server, `PATCH /api/issues/${IDENTIFIER}`, { description: 'Their words.' })
    }
    await route.continue()
  })
  await typeAtEnd(page, ' My words.')
  await page.getByRole('button', { name: 'Save my version' }).click()
  await expect.poll(async () => (await stored()).description).toMatch(/My words\.$/)
})
