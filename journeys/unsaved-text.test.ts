/*
 * Checks what becomes of text typed into an issue's description or a document while the server
 * can't be reached or live editing can't connect. Most of the journeys save a first text, stop the
 * server, type on, wait for the notice that the text is kept, and then restart the server and
 * usually the application as well. Depending on what changed on the server meanwhile, the text
 * must be saved, merged or offered as a conflict. Results are read from the server itself, not
 * just from the window. Each test starts its own server, so changes to the shared issue don't
 * reach the next test.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { goTo } from './support/navigation.ts'
import { startProxy } from './support/proxy.ts'
import { type Server, startServer } from './support/server.ts'

const ISSUE = 'LRK-485'
/**
 * Cards are found by this title, so it must match the demonstration data. The test that renames
 * the issue does so only after it has opened the card.
 */
const ISSUE_TITLE = 'Webhook retries stop after the first 500'

const stored = async (server: Server) =>
  (await callServer<{ description: string }>(server, `GET /api/issues/${ISSUE}`)).description
const changeDescription = (server: Server, description: string) =>
  callServer(server, `PATCH /api/issues/${ISSUE}`, { description })

const descriptionOf = (page: Page) => page.getByRole('textbox', { name: 'Description' })
const notSaved = (page: Page) => page.getByText('Not saved yet. Your text is kept.')
const conflict = (page: Page) => page.getByText('Someone changed this text at the same time.')

async function typeAtEnd(page: Page, words: string): Promise<void> {
  await descriptionOf(page).click()
  // The click puts the caret somewhere inside the text. This key moves it to the very end, so the
  // words are appended, and they need their own leading space.
  await page.keyboard.press('Control+End')
  await page.keyboard.type(words)
}

it('shows a description that could not be saved after a restart, and keeps it while it is changed further', async () => {
  let server = await startServer()
  await changeDescription(server, 'Retries stop.')
  const application = await startApplication({ server })
  const page = await application.window()
  // Turns live editing off, because it would merge both texts instead of asking which one to keep.
  await page.route('**/collab-ticket', (route) => route.abort())
  await cardOf(page, ISSUE_TITLE).click()
  await descriptionOf(page).getByText('Retries stop.').waitFor()
  await server.stop()
  await typeAtEnd(page, ' Written while offline.')
  // Quitting before this notice appears could end the application before it has kept the text.
  await notSaved(page).waitFor()
  await application.quit()

  server = await server.startAgain()
  // This must happen before the application starts again. Otherwise the window would find the
  // description it already knew, and there would be no conflict to show.
  await changeDescription(server, 'Written by somebody else.')
  const again = await (await application.startAgain()).window()
  await conflict(again).waitFor()
  const text = () => descriptionOf(again).textContent()
  await expect.poll(text).toBe('Retries stop. Written while offline.')
  await typeAtEnd(again, ' And more.')
  await expect.poll(text).toBe('Retries stop. Written while offline. And more.')

  // The words added during the conflict must outlast a reload too, and the question must come back
  // with them.
  await again.reload()
  await conflict(again).waitFor()
  await expect.poll(text).toBe('Retries stop. Written while offline. And more.')
  // Read once without polling, because the other version must still be untouched: nothing may
  // overwrite it before the button is pressed.
  expect(await stored(server)).toBe('Written by somebody else.')
  await again.getByRole('button', { name: 'Save my version' }).click()
  await expect.poll(() => stored(server)).toBe('Retries stop. Written while offline. And more.')
  await conflict(again).waitFor({ state: 'detached' })
})

it('saves what was written offline on several visits to an issue once the server is back', async () => {
  let server = await startServer()
  await changeDescription(server, 'Retries stop.')
  const application = await startApplication({ server })
  const page = await application.window()
  // Writes, leaves the issue and returns to write more. The second part must continue the kept
  // text, not the description last received from the server.
  const writeOnTwoVisits = async (shown: Page, first: string, second: string) => {
    await typeAtEnd(shown, first)
    await notSaved(shown).waitFor()
    await shown.getByRole('button', { name: 'Back' }).click()
    // Without this wait, the notice from the first visit could satisfy the next check before the
    // page has changed.
    await descriptionOf(shown).waitFor({ state: 'detached' })
    await shown.getByRole('button', { name: 'Forward' }).click()
    await notSaved(shown).waitFor()
    await typeAtEnd(shown, second)
  }
  await cardOf(page, ISSUE_TITLE).click()
  await descriptionOf(page).getByText('Retries stop.').waitFor()
  await typeAtEnd(page, ' Saved.')
  await expect.poll(() => stored(server)).toBe('Retries stop. Saved.')
  // The window gets the events in order, so it then knows about the saved description, too.
  await callServer(server, `PATCH /api/issues/${ISSUE}`, { title: 'Webhooks give up' })
  await page.getByRole('textbox', { name: 'Title' }).getByText('Webhooks give up').waitFor()
  await server.stop()
  await writeOnTwoVisits(page, ' One.', ' Two.')
  await application.quit()

  server = await server.startAgain()
  const again = await (await application.startAgain()).window()
  // Nobody else has changed the description since " Saved.", so both offline parts arrive without
  // a question.
  await expect.poll(() => stored(server)).toBe('Retries stop. Saved. One. Two.')
  await descriptionOf(again).getByText('One. Two.').waitFor()
  expect(await conflict(again).isVisible()).toBe(false)

  // This time the application keeps running, so the open window itself must notice that the server
  // is back and send the text.
  await server.stop()
  await writeOnTwoVisits(again, ' Three.', ' Four.')
  await notSaved(again).waitFor()
  server = await server.startAgain()
  await expect.poll(() => stored(server)).toBe('Retries stop. Saved. One. Two. Three. Four.')
  await notSaved(again).waitFor({ state: 'detached' })
})

it('merges what was written offline in a description with the changes of others after a restart', async () => {
  let server = await startServer()
  await changeDescription(server, 'Monday.\n\nTuesday.')
  const application = await startApplication({ server })
  const page = await application.window()
  await cardOf(page, ISSUE_TITLE).click()
  await descriptionOf(page).getByText('Tuesday.').waitFor()
  await typeAtEnd(page, ' Saved.')
  await expect.poll(() => stored(server)).toBe('Monday.\n\nTuesday. Saved.')
  await server.stop()
  await typeAtEnd(page, ' Written offline.')
  await notSaved(page).waitFor()
  await application.quit()

  server = await server.startAgain()
  // A change replaces the whole description, so it repeats " Saved." and differs from the last
  // common text only in the first paragraph. The offline words are in the second one, and both
  // additions can be kept.
  await changeDescription(server, 'Monday. Theirs.\n\nTuesday. Saved.')
  const again = await (await application.startAgain()).window()
  await expect.poll(() => stored(server)).toBe('Monday. Theirs.\n\nTuesday. Saved. Written offline.')
  await descriptionOf(again).getByText('Monday. Theirs.').waitFor()
  expect(await conflict(again).isVisible()).toBe(false)
})

it('puts what was written offline in a document into it after a restart, beside the changes of others', async () => {
  let server = await startServer()
  const { id } = await callServer<{ id: string }>(server, 'POST /api/docs', { title: 'Plan' })
  // Reads the variable `server` at each call, so after the restart it asks the new server.
  const read = () => callServer<{ revision: number; title: string; content: string }>(server, `GET /api/docs/${id}`)
  const content = async () => (await read()).content
  // Fetches the current revision right before each change, so that the change is based on the
  // latest state of the document.
  const change = async (fields: { title: string } | { content: string }) =>
    callServer(server, `PATCH /api/docs/${id}`, { base_revision: (await read()).revision, ...fields })
  await change({ content: 'Monday.\n\nTuesday.' })
  const application = await startApplication({ server })
  const page = await application.window()
  await goTo(page, `/larkfield/docs/${id}`)
  const textOf = (shown: Page) => shown.getByRole('textbox', { name: 'Text', exact: true })
  // Typing starts only once the page shows that live editing is connected.
  await page.getByText('Live', { exact: true }).waitFor()
  await textOf(page).getByText('Monday.').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' Saved.', { delay: 30 })
  await expect.poll(content).toBe('Monday. Saved.\n\nTuesday.')
  await server.stop()
  // The caret is still behind " Saved." in the first paragraph, so these words go there, while the
  // later change by others is in the second.
  await page.keyboard.type(' Written offline.', { delay: 30 })
  await page.getByText('Connection lost. Your text is kept.').waitFor()
  const titleOf = (shown: Page) => shown.getByRole('textbox', { name: 'Title' })
  await titleOf(page).click()
  await page.keyboard.press('End')
  await page.keyboard.type(' B', { delay: 30 })
  await page.getByText('Title not saved').waitFor()
  await application.quit()

  server = await server.startAgain()
  await change({ content: 'Monday. Saved.\n\nTuesday. Theirs.' })
  const again = await (await application.startAgain()).window()
  await textOf(again).getByText('Monday. Saved. Written offline.').waitFor()
  await expect.poll(content).toBe('Monday. Saved. Written offline.\n\nTuesday. Theirs.')
  expect(await again.getByRole('button', { name: 'Your unsaved text' }).isVisible()).toBe(false)

  // The title is a field apart from the text, and its offline change "Plan" to "Plan B" must reach
  // the server as well.
  await expect.poll(async () => (await read()).title).toBe('Plan B')
  // Once "Plan B" is saved, the window must follow later titles again instead of holding on to its
  // own.
  await change({ title: 'Their plan' })
  await expect.poll(() => titleOf(again).inputValue()).toBe('Their plan')
})

it('goes on at the caret of a description when live editing could not connect', async () => {
  const server = await startServer()
  await changeDescription(server, 'First line.\n\nSecond line.')
  const proxy = await startProxy(server)
  // Set before the application starts, so that its first attempt at live editing already fails.
  // The checks below ask the server directly, not through the proxy.
  proxy.webSockets = false
  const page = await (await startApplication({ server: proxy })).window()
  await cardOf(page, ISSUE_TITLE).click()
  await descriptionOf(page).getByText('First line.').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' One.', { delay: 30 })
  // The text is saved by requests only after the page has tried to connect for some seconds.
  await expect.poll(() => stored(server)).toBe('First line. One.\n\nSecond line.')
  // There is no click before this. If the caret had moved when the page gave up connecting, "
  // Two." would not follow " One." in the first paragraph.
  await page.keyboard.type(' Two.', { delay: 30 })
  await expect.poll(() => stored(server)).toBe('First line. One. Two.\n\nSecond line.')
})
