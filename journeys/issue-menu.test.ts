/*
 * Uses the menus of issues and comments, and the dialog for new issues, in a window on a server
 * that is fresh for each test. Steps that need a certain state, such as a comment thread, prepare
 * it directly on the server through callServer or say. Where a key press depends on the focus, the
 * test first waits for the right field to have it, since the keyboard types into whatever is
 * focused.
 */
import type { Page } from 'playwright'
import { beforeEach, expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
// Vitest takes a function returned from this hook as a cleanup. The void keeps the assigned server
// from being returned at all.
beforeEach(async () => void (server = await startServer()))

const TITLE = 'Offline edits are lost when two tabs sync at once'
const OTHER = 'Webhook retries stop after the first 500'

/** Writes a comment that no agent answers, so that the discussion doesn't change. */
async function say(content: string, parentId?: string) {
  // The agent to keep quiet is whoever the issue is assigned to, so this relies on LRK-482 having
  // an agent as its assignee.
  const { assignee_id: agentId } = await callServer<{ assignee_id: string }>(server, 'GET /api/issues/LRK-482')
  // Without a parentId, the spread adds nothing and the comment starts a thread. With one, the
  // comment becomes a reply.
  return callServer<{ id: string }>(server, 'POST /api/issues/LRK-482/comments', {
    content,
    suppress_agent_ids: [agentId],
    ...(parentId && { parent_id: parentId }),
  })
}

const item = (page: Page, name: string | RegExp) => page.getByRole('menuitem', { name })
const dialog = (page: Page) => page.getByRole('dialog')

it('offers the same actions on a card and where a comment mentions the issue', async () => {
  const { id } = await callServer<{ id: string }>(server, 'GET /api/issues/LRK-451')
  const page = await (await startApplication({ server })).window()

  await cardOf(page, OTHER).click({ button: 'right' })
  await item(page, 'Rename…').click()
  // Typed, not filled in, because the field must have the focus with its text selected.
  await dialog(page).locator('input:focus').waitFor()
  await page.keyboard.type('Webhooks give up too early')
  await page.keyboard.press('Enter')
  await cardOf(page, 'Webhooks give up too early').waitFor()

  await cardOf(page, TITLE).click()
  // A mention shows the title and has a menu once its issue has loaded.
  const mention = page.locator('[data-comment-content] .issue-mention', { hasText: /LRK-451.*Photo upload/ }).first()
  await mention.click({ button: 'right' })
  await item(page, 'Pin to sidebar').waitFor()
  // Which entry is last can be told only once the menu has its entries, hence the wait for one of
  // them before.
  expect(await page.getByRole('menuitem').last().textContent()).toBe('Comment')
  await item(page, 'Pin to sidebar').click()
  // The click doesn't wait for the server, so the pins are read again until one has the id of
  // LRK-451. Pins refer to that id, not to the identifier.
  await until('the pin', async () => {
    const pins = await callServer<{ item_id: string }[]>(server, 'GET /api/pins')
    return pins.some((pin) => pin.item_id === id)
  })

  await mention.click({ button: 'right' })
  await item(page, 'Delete issue…').click()
  await page.getByRole('button', { name: 'Delete issue' }).click()
  await page.getByText('Issue deleted').waitFor()
})

it('makes a sub-issue from a comment while somebody replies, and keeps an issue that is half written', async () => {
  const { id } = await say('The queue is emptied too early')
  const page = await (await startApplication({ server })).window()
  const title = dialog(page).getByRole('textbox', { name: 'Issue title' })
  const openNew = async () => {
    await page.locator('[data-action=new-issue]').click()
    await until('the caret in the title', () => title.evaluate((text) => text === document.activeElement))
  }
  await openNew()
  await page.keyboard.type('Half a thought')
  // Leaves the dialog with nothing but a title. These words must come back at the end, although
  // another issue is created in between.
  await page.keyboard.press('Escape')

  await cardOf(page, TITLE).click()
  const comment = page.locator('[data-comment-block]', { hasText: 'The queue is emptied too early' })
  await comment.hover()
  await comment.getByRole('button', { name: 'More actions' }).click()
  await item(page, 'Create sub-issue…').click()
  // The button counts the comments of the thread: 1 here, and 2 once the reply below has reached
  // the page.
  await dialog(page)
    .getByRole('button', { name: /LRK-482 · 1 comment/ })
    .click()
  await title.click()
  await page.keyboard.type('Keep the queue until the server has it')
  // The reply goes straight to the server while the dialog is open. The dialog was opened for a
  // thread of one comment, which is now out of date.
  await say('Only on Android', id)
  const create = dialog(page).getByRole('button', { name: /^Create issue/ })
  // The first press doesn't create the issue but leads to a question. "Keep editing" returns to
  // the dialog, which has to report the change and count 2 comments before the second press.
  await create.click()
  await page.getByRole('button', { name: 'Keep editing' }).click()
  await page.getByText(/The thread has changed/).waitFor()
  await dialog(page)
    .getByRole('button', { name: /LRK-482 · 2 comments/ })
    .waitFor()
  await create.click()
  await page.getByText('Issue created').waitFor()

  // A reload drops what the page holds in memory, so the half-written title has to come from
  // storage.
  await page.reload()
  await page.getByText('All issues').first().click()
  await openNew()
  await expect.poll(() => title.inputValue()).toBe('Half a thought')
})

it('lets an agent create an issue from a prompt', async () => {
  const page = await (await startApplication({ server })).window()
  await page.locator('[data-action=new-issue]').click()
  // The test types no other words after these. The card at the end has the same title, so the text
  // must survive the switch from the form to the prompt.
  await dialog(page).getByRole('textbox', { name: 'Issue title' }).fill('Gauges freeze below zero')
  await dialog(page).getByRole('button', { name: 'Ask an agent' }).click()
  const prompt = dialog(page).getByRole('textbox', { name: 'Prompt' })
  await until('the caret in the prompt', () => prompt.evaluate((text) => text === document.activeElement))
  await page.keyboard.press('Alt+1')
  await page.keyboard.press('Control+Enter')
  await page.getByText(/^Sent\./).waitFor()
  await cardOf(page, 'Gauges freeze below zero').waitFor()
  // This count is taken at once, without waiting. The dialog must already be closed when the card
  // is there.
  expect(await dialog(page).count()).toBe(0)
})
