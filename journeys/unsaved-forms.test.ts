/*
 * Leaves a token form and a new autopilot half filled in two tabs of one window, and checks that
 * the text survives a change of tab and that leaving it raises a question first. The steps share
 * the window from `beforeAll` and build on each other: Control+1 to Control+3 rely on the order in
 * which the tabs were opened, and the expected values grow with each typed fragment. Only the last
 * two answers discard the text, so that the application can end.
 */
import type { Page } from 'playwright'
import { beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './support/application.ts'
import { accountButton, goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'

let application: Application
let page: Page
beforeAll(async () => {
  application = await startApplication({ server: await startServer() })
  page = await application.window()
})

/**
 * Types wherever the focus is, without a click. After a change of tab, the text reaches the right
 * field only if the focus has returned to it.
 */
const type = (text: string) => page.keyboard.type(text, { delay: 30 })
const answer = (name: 'Keep editing' | 'Discard changes') =>
  page.getByRole('alertdialog', { name: 'Discard unsaved changes?' }).getByRole('button', { name }).click()
/**
 * Matches only while the tab is selected, so waiting for it also waits for the switch.
 */
const tab = (name: string) => page.getByRole('tab', { name }).and(page.locator('[aria-selected=true]'))
const tokenName = () => page.getByRole('textbox', { name: /token/i })
const dialog = () => page.getByRole('dialog')
const autopilotName = () => dialog().getByRole('textbox', { name: 'Name' })

it('keeps half-filled forms and dialogs in their tabs, and asks before they are closed', async () => {
  await goTo(page, '/larkfield/settings?tab=tokens', 'foreground-tab')
  await tokenName().click()
  await type('Buil')
  await goTo(page, '/larkfield/autopilots', 'foreground-tab')
  await page.getByRole('main').getByRole('button', { name: 'New autopilot' }).click()
  await dialog().getByRole('textbox', { name: 'Prompt' }).click()
  await type('Read the logs')
  await autopilotName().click()
  await type('Night wat')

  // No hidden page gets keys, and nothing covers the first tab.
  await page.keyboard.press('Control+1')
  await tab('Issues').waitFor()
  // If the hidden autopilot dialog got this key too, its name would become "Night watcch" below
  // instead of "Night watch".
  await page.keyboard.press('c')
  await dialog().getByRole('textbox').first().waitFor()
  await page.keyboard.press('Escape')
  await dialog().waitFor({ state: 'hidden' })

  await page.keyboard.press('Control+3')
  await autopilotName().and(page.locator(':focus')).waitFor()
  await type('ch')
  expect(await autopilotName().inputValue()).toBe('Night watch')
  await dialog().getByRole('textbox', { name: 'Prompt' }).getByText('Read the logs').waitFor()
  await page.keyboard.press('Control+2')
  await tokenName().and(page.locator(':focus')).waitFor()
  await type('d')
  expect(await tokenName().inputValue()).toBe('Build')
  await page.getByRole('link', { name: 'Labels', exact: true }).click()
  await answer('Keep editing')
  await type('er')
  expect(await tokenName().inputValue()).toBe('Builder')

  await page.keyboard.press('Control+w')
  await answer('Keep editing')
  // The installer must not start before a busy page has asked about its text.
  await page.evaluate(() => {
    void window.updater?.installUpdate()
    const end = Date.now() + 3000
    while (Date.now() < end);
  })
  await answer('Keep editing')
  expect(application.log).not.toContain('quitAndInstall')
  await page.keyboard.press('Control+1')
  await tab('Issues').waitFor()
  await accountButton(page).click()
  // The Issues tab is in front here, so the question concerns text in tabs that aren't visible.
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await answer('Keep editing')

  await page.keyboard.press('Control+1')
  await tab('Issues').waitFor()
  const [open] = await application.shell.windows()
  await application.shell.closeWindow(open!.id)
  // The token form and the autopilot dialog both still hold text, so two answers are needed.
  await answer('Discard changes')
  await answer('Discard changes')
  await application.ended
})
