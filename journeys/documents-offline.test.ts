/*
 * Checks that the text of a document survives a lost connection and is stored exactly once. One
 * test stops the whole server and starts it again, while the other goes through a proxy that has
 * WebSockets switched off for a time. Both create the document with writeMinutes, and later
 * compare what the page shows with what the returned function reads from the server.
 */
import type { Doc } from '@quorvel/core/api/endpoints/docs.ts'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { startProxy } from './support/proxy.ts'
import { type Server, startServer } from './support/server.ts'

const panelOf = (page: Page) => page.locator('[data-slot=space-panel]').first()
const textOf = (page: Page) => page.getByRole('main').getByRole('textbox', { name: 'Text' })
/**
 * Leaves 30 milliseconds between the keys, so that the words arrive as a series of edits and not
 * in one burst.
 */
const type = (page: Page, words: string) => page.keyboard.type(words, { delay: 30 })

/** Creates a document with the title "Minutes". Returns a function that reads its text from the server. */
async function writeMinutes(server: Server, page: Page, words: string) {
  await page.getByRole('link', { name: 'Docs', exact: true }).click()
  await panelOf(page).getByRole('button', { name: 'Create', exact: true }).click()
  await page.getByRole('menuitem', { name: 'New document' }).click()
  // A new document puts the caret into its title. Words typed before that would go elsewhere.
  await page.getByRole('main').locator('textarea:focus').waitFor()
  await type(page, 'Minutes')
  await page.keyboard.press('Enter')
  await type(page, words)
  // The id is the last part of the path in the data-page attribute: "a/b/c" gives "c". It is read
  // while the new document is still the open one.
  const id = (await page.evaluate(() => document.documentElement.dataset['page']))!.split('/').at(-1)!
  return async () => (await callServer<Doc>(server, `GET /api/docs/${id}`)).content
}

async function openDocument(page: Page, name: string | RegExp): Promise<void> {
  await panelOf(page).getByText(name, { exact: true }).click()
  await page.getByRole('tab', { name }).waitFor()
}

it('shows what was written in a document when it is opened again without a connection', async () => {
  const server = await startServer()
  const page = await (await startApplication({ server })).window()
  const saved = await writeMinutes(server, page, 'We meet at nine.')
  await expect.poll(saved).toBe('We meet at nine.')

  // Only the last five documents stay connected for live editing. After six others, the session of "Minutes" has ended.
  for (const name of [/^Names we/, /^How sync/, /^Welcome to/, /^Release 5/, /^Plan for/, /^The queue/]) {
    await openDocument(page, name)
    // Waiting for each document to be live makes sure that it takes one of the connected places.
    await page.getByText('Live', { exact: true }).waitFor()
  }
  await server.stop()
  await openDocument(page, 'Minutes')
  // The server is down, so the text can come only from what the application has kept itself.
  await expect.poll(() => textOf(page).textContent()).toBe('We meet at nine.')

  await textOf(page).click()
  await page.keyboard.press('Control+End')
  await type(page, ' Bring cake.')
  await server.startAgain()
  await expect.poll(saved).toBe('We meet at nine. Bring cake.')
})

it('saves what was written while live editing could not connect only once', async () => {
  const server = await startServer()
  const proxy = await startProxy(server)
  const page = await (await startApplication({ server: proxy })).window()
  // Switched off before the document is created, so its text has to reach the server by ordinary
  // requests.
  proxy.webSockets = false
  const saved = await writeMinutes(server, page, 'We meet at nine.')
  await expect.poll(saved).toBe('We meet at nine.')
  await type(page, ' Bring cake.')
  await expect.poll(saved).toBe('We meet at nine. Bring cake.')

  await openDocument(page, /^How sync/)
  proxy.webSockets = true
  const live = page.getByText('Live', { exact: true })
  // The pause before the next connection attempt can be longer than a document waits for it, so the first ones may
  // not be live.
  for (const name of [/^Names we/, /^Welcome to/, /^Release 5/]) {
    await openDocument(page, name)
    // A timeout is accepted for these three documents. The wait for "Minutes" below has no catch,
    // so by then live editing must work.
    await live.waitFor({ timeout: 10_000 }).catch(() => {})
  }
  await openDocument(page, 'Minutes')
  await live.waitFor()
  // If the live session added its own copy to the saved text, the sentences would appear twice.
  // The comparison is therefore with the exact text, in the page and on the server.
  await expect.poll(() => textOf(page).textContent()).toBe('We meet at nine. Bring cake.')
  expect(await saved()).toBe('We meet at nine. Bring cake.')
})
