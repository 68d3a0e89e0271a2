import type { Locator, Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { startServer } from './support/server.ts'

const composer = (page: Page) => page.locator('[data-qv=chat-composer]')
const messages = (page: Page) => page.locator('[data-qv=chat-message]')

/** Opens the chat in which Mira has asked Atlas a question every morning for three months. */
async function openLongChat(): Promise<Page> {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await page.getByRole('link', { name: /^Chat/ }).first().click()
  await page.getByText('Dispatch, every morning').click()
  await messages(page).last().waitFor()
  return page
}

async function say(page: Page, text: string): Promise<void> {
  await composer(page).getByRole('textbox').click()
  await page.keyboard.type(text)
  await composer(page).getByRole('button', { name: 'Send' }).click()
}

/** Scrolls up with the mouse wheel until the text is rendered, and then brings it into the middle of the window. */
async function scrollUpTo(page: Page, text: string): Promise<void> {
  const box = await messages(page).last().boundingBox()
  await page.mouse.move((box?.x ?? 0) + 300, 300)
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, -1500)
      return page.getByText(text).isVisible()
    })
    .toBe(true)
  await page.getByText(text).evaluate((element) => element.scrollIntoView({ block: 'center' }))
}

/**
 * Returns the element's vertical position once it has stayed the same for 30 frames. After scrolling, the list still
 * measures the rows above and corrects its position.
 */
const restingTop = (element: Locator): Promise<number> =>
  element.evaluate(async (node) => {
    let top = NaN
    for (let frames = 0; frames < 30; frames += 1) {
      await new Promise(requestAnimationFrame)
      const next = node.getBoundingClientRect().top
      if (next !== top) frames = 0
      top = next
    }
    return top
  })

it('leaves a reader three pages up in place while a reply arrives, and leads back to a note on what they read there', async () => {
  const page = await openLongChat()
  await scrollUpTo(page, 'visits-5.csv')
  const file = page.getByText('visits-5.csv')
  const top = await restingTop(file)
  await say(page, 'What is known about ferries?')
  const announcement = page.getByRole('button', { name: 'New reply' })
  await announcement.waitFor()
  expect((await file.boundingBox())?.y).toBeCloseTo(top, 0)

  const passage = page.getByText('Yes, at 04:30').first()
  await passage.click({ clickCount: 3 })
  await page.getByRole('button', { name: 'Add note' }).click()
  await page.getByRole('textbox', { name: 'Note' }).click()
  await page.keyboard.type('Who reads it?')
  await page.keyboard.press('Enter')
  await announcement.click()
  await page.getByText('What is known about ferries?').last().waitFor()
  await file.waitFor({ state: 'detached' })

  await composer(page).getByRole('button', { name: '1 note' }).hover()
  await page.getByRole('button', { name: 'Edit note 1' }).last().click()
  await file.waitFor()
  await expect.poll(() => page.getByText('Who reads it?').isVisible()).toBe(true)
})

it('changes how often an agent looks, cancels what it waits for, and shows its report after a reminder', async () => {
  const page = await openLongChat()
  await page.getByRole('button', { name: 'Wakeups' }).last().click()
  const panel = page.getByRole('dialog', { name: 'Wakeups' })
  const check = panel.getByRole('listitem').filter({ hasText: 'Late visits on the islands' })
  await check.getByRole('button', { name: 'Change time' }).click()
  await check.getByRole('button', { name: '15 min' }).click()
  expect(await check.getByRole('button', { name: 'As it is' }).count()).toBe(0)
  await check.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => check.textContent()).toMatch(/ends in 25 hours/)
  await panel
    .getByRole('listitem')
    .filter({ hasText: 'ferry times' })
    .getByRole('button', { name: 'Cancel wakeup' })
    .click()
  await expect.poll(() => panel.getByRole('button', { name: 'Cancel wakeup' }).count()).toBe(1)
  await page.keyboard.press('Escape')

  await say(page, 'Remind me to feed the cat')
  await page.getByText('I will come back to this in a moment.').waitFor()
  await page.getByText('At the set time · Remind me to feed the cat').waitFor()
  await page.getByText('You wanted me to come back to this').waitFor()
})
