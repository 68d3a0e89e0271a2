import type { Locator, Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { cardOf } from './support/issue-cards.ts'
import { goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'

const windowOf = (page: Page) => page.locator('[data-qv=chat-window]')
const textOf = (place: Locator | Page) => place.locator('[data-qv=chat-composer]').getByRole('textbox')
const message = (place: Locator | Page, text: string | RegExp) =>
  place.locator('[data-qv=chat-message]').filter({ hasText: text })
const chatRow = (page: Page, title: string) => page.locator('[data-chat-thread-row]').filter({ hasText: title })
const openChatPage = (page: Page) => page.getByRole('link', { name: /^Chat/ }).first().click()

async function write(place: Locator | Page, text: string): Promise<void> {
  await textOf(place).click()
  await textOf(place).pressSequentially(text)
}

it('asks about an issue with a file from the floating window, and shows the same chat on its page', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await cardOf(page, 'Offline edits are lost when two tabs sync at once').click()
  await page.locator('[data-qv=comment-composer]').waitFor()
  await page.getByRole('button', { name: 'Ask an agent' }).click()
  const chat = windowOf(page)
  // Opening the chat window must focus its message field.
  await expect.poll(() => textOf(chat).evaluate((text) => text.contains(document.activeElement))).toBe(true)
  await page.keyboard.type('Which devices does this log show?')
  await page.keyboard.press('Tab')
  await chat.getByRole('button', { name: /Attach LRK-482/, pressed: true }).waitFor()
  await chat.getByRole('button', { name: 'Add files or context' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('menuitem', { name: 'Attach files…' }).click()
  await (await chooser).setFiles({ name: 'sync.log', mimeType: 'text/plain', buffer: Buffer.from('tablet, phone') })
  // The file can be downloaded once its upload has ended. Until then, the message can't be sent.
  await textOf(chat).getByRole('button', { name: 'Download' }).waitFor()
  await textOf(chat).press('Control+Enter')

  const question = message(chat, 'Which devices does this log show?')
  await question.getByText('LRK-482').waitFor()
  await expect.poll(() => question.getByText('sync.log').count()).toBe(1)
  await expect.poll(() => textOf(chat).textContent()).toBe('')
  const reply = message(chat, 'I am a practice agent')
  await reply.waitFor()
  // Marks the DOM element of the streaming reply. The stored reply must use the same element, because a new one would
  // make the page jump.
  await reply.evaluate((row) => row.setAttribute('data-streamed', ''))
  await reply.getByText(/^Replied in/).waitFor()
  await reply
    .getByRole('button', { name: /^More about/ })
    .first()
    .waitFor()
  expect(await reply.getAttribute('data-streamed')).toBe('')

  await openChatPage(page)
  await expect.poll(() => windowOf(page).count()).toBe(0)
  await message(page, 'I am a practice agent')
    .getByText(/^Replied in/)
    .waitFor()

  // The window beside another tab's page can open another chat, and keeps it after a look at this one.
  await goTo(page, '/larkfield/issues', 'foreground-tab')
  await chat.getByRole('button', { name: 'Which devices does this log show?' }).click()
  await page.getByRole('dialog').getByText('Cost of moving').click()
  await page.keyboard.type('And next year?')
  await page.keyboard.press('Control+1')
  await chat.waitFor({ state: 'detached' })
  await page.keyboard.press('Control+2')
  await expect.poll(() => textOf(chat).textContent()).toBe('And next year?')
  await textOf(chat).press('Control+Enter')
  await message(chat, 'And next year?').waitFor()
  await message(chat, 'Roughly 340 €').waitFor()
})

it('lets messages wait, edits, removes and sends one of them, and gives back an edited one', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await openChatPage(page)
  // The agent of this chat doesn't read messages while it works, so they wait in the queue.
  await chatRow(page, 'Pixel 4a test run').click()
  const queue = page.getByRole('region', { name: /follow-up/ })
  const waiting = (text: string) => queue.getByRole('listitem').filter({ hasText: text })
  await write(page, 'practice:long Try every phone')
  await page.keyboard.press('Control+Enter')
  await page.getByRole('button', { name: 'Stop', exact: true }).waitFor()
  for (const text of ['Second', 'Third', 'Fourth']) {
    await write(page, text)
    await page.keyboard.press('Control+Enter')
    await waiting(text).waitFor()
  }
  expect(await message(page, 'Third').count()).toBe(0)

  await waiting('Third').getByRole('button', { name: 'Remove follow-up' }).click()
  await expect.poll(() => queue.getByRole('listitem').count()).toBe(2)
  await waiting('Second').getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Edit message' }).click()
  await expect.poll(() => textOf(page).textContent()).toBe('Second')
  await textOf(page).press('Control+a')
  await page.keyboard.press('Delete')

  // Wait for the first step of the run. Stopping the run before it would return its text to the message field.
  await page.getByText('Looking for what the workspace knows').waitFor()
  await waiting('Fourth').getByRole('button', { name: 'Send now' }).click()
  await message(page, 'Fourth').waitFor()
  await expect.poll(() => queue.count()).toBe(0)
  await expect.poll(() => textOf(page).textContent()).toBe('')
})

it('gives back the words of a run that is stopped before it began, from the composer and from the list', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await openChatPage(page)
  // This agent's machine is offline, so no run starts.
  const row = chatRow(page, 'What changed in the visits API?')
  await row.click()
  const stops = [
    () => page.locator('[data-qv=chat-composer]').getByRole('button', { name: 'Stop' }).click(),
    async () => {
      await row.hover()
      await row.getByRole('button', { name: 'Stop run' }).click()
      await row.getByRole('button', { name: 'Stop', exact: true }).click()
    },
  ]
  for (const [index, stop] of stops.entries()) {
    const text = `Attempt ${index + 1}`
    await write(page, text)
    await page.keyboard.press('Control+Enter')
    await message(page, text).waitFor()
    await stop()
    await expect.poll(() => textOf(page).textContent()).toBe(text)
    await expect.poll(() => message(page, text).count()).toBe(0)
    await textOf(page).press('Control+a')
    await page.keyboard.press('Delete')
  }
})

it('keeps a draft for each chat over a restart, and counts a reply as read wherever it is read', async () => {
  const server = await startServer()
  const [mine, other] = await Promise.all([startApplication({ server }), startApplication({ server })])
  const [page, elsewhere] = await Promise.all([mine.window(), other.window()])
  for (const each of [page, elsewhere]) await openChatPage(each)
  const title = 'Why does the merge keep'
  const unread = chatRow(elsewhere, title).getByRole('img', { name: 'New reply' })
  await unread.waitFor()
  await chatRow(page, 'Cost of moving').click()
  await write(page, 'Half a thought')
  expect(await unread.count()).toBe(1)
  await chatRow(page, title).click()
  await unread.waitFor({ state: 'detached' })

  await write(page, 'Another one')
  await mine.quit()
  const again = await (await mine.startAgain()).window()
  await expect.poll(() => textOf(again).textContent()).toBe('Another one')
  await chatRow(again, 'Cost of moving').click()
  await expect.poll(() => textOf(again).textContent()).toBe('Half a thought')
})

it('keeps what was written in a chat that is deleted while the application is closed', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openChatPage(page)
  await chatRow(page, 'Cost of moving').click()
  await message(page, 'Roughly 340 €').waitFor()
  await write(page, 'And with the archive?')
  await application.quit()
  const chats = await callServer<{ id: string; title: string }[]>(server, 'GET /api/chat/sessions')
  const chat = chats.find(({ title }) => title.startsWith('Cost of moving'))!
  await callServer(server, `DELETE /api/chat/sessions/${chat.id}`)

  const again = await (await application.startAgain()).window()
  await expect.poll(() => textOf(again).textContent()).toBe('And with the archive?')
  await textOf(again).click()
  await again.keyboard.press('Control+Enter')
  await again.getByRole('heading', { name: 'Chat with Atlas' }).waitFor()
  await expect.poll(() => textOf(again).textContent()).toBe('And with the archive?')
  await again.keyboard.press('Control+Enter')
  // Go on typing while the new chat is created.
  await again.keyboard.type(' Thanks in advance', { delay: 20 })
  await message(again, 'And with the archive?').first().waitFor()
  await expect.poll(() => textOf(again).textContent()).toBe('Thanks in advance')
})

it('keeps what could not be sent, and takes back a new name and an archived chat', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openChatPage(page)
  await chatRow(page, 'Cost of moving').click()
  await message(page, 'Roughly 340 €').waitFor()
  await server.stop()

  await write(page, 'Are you there?')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Could not send the message. Your text is kept. Try again.').waitFor()
  expect(await textOf(page).textContent()).toBe('Are you there?')

  await page
    .getByRole('button', { name: /^Cost of moving/ })
    .last()
    .click()
  await page.getByRole('textbox', { name: 'Rename chat' }).fill('Other costs')
  await page.keyboard.press('Enter')
  await chatRow(page, 'Pixel 4a test run').hover()
  await chatRow(page, 'Pixel 4a test run').getByRole('button', { name: 'Archive chat' }).click()
  await chatRow(page, 'Cost of moving').waitFor()
  await chatRow(page, 'Pixel 4a test run').waitFor()
})
