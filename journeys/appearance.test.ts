/*
 * Changes the appearance in one window and compares the computed style there with that of a second
 * window and of a restarted application. Three custom properties of the root element stand for
 * theme, text size and density. The values are read before the change, after it, and once more
 * after the restart.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { accountButton, openIssueWindow } from './support/navigation.ts'
import { startServer } from './support/server.ts'

const looksOf = (page: Page) =>
  page.evaluate(() => {
    const style = getComputedStyle(document.documentElement)
    return ['--brand', '--font-scale', '--issue-row-height'].map((name) => style.getPropertyValue(name))
  })

it('shows a chosen theme, text size and density in all windows at once, and from the first frame of the next start', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await accountButton(page).waitFor()
  const issue = await openIssueWindow(application, page, 'LRK-482')
  await issue.getByText('LRK-482').first().waitFor()
  const plain = await looksOf(page)

  await page.keyboard.press('Control+,')
  const settings = page.getByRole('navigation', { name: 'Settings pages' })
  await settings.getByRole('link', { name: 'Appearance', exact: true }).click()
  await page.getByRole('combobox', { name: 'Theme', exact: true }).click()
  await page.getByRole('option', { name: 'Pop' }).click()
  await page.getByRole('slider', { name: 'Text size' }).first().press('End')
  await page.getByRole('button', { name: 'Compact' }).last().click()
  // Polls because the settings take effect after the clicks. The first value, the theme's colour,
  // is left out and compared separately below. The largest text size gives 18 / 14, about 1.2857,
  // written with all its digits as a string.
  await expect.poll(async () => (await looksOf(page)).slice(1)).toEqual([String(18 / 14), '2rem'])
  const chosen = await looksOf(page)
  expect(chosen[0]).not.toBe(plain[0])
  await expect.poll(() => looksOf(issue)).toEqual(chosen)

  await application.quit()
  const again = await (await application.startAgain()).window()
  await accountButton(again).waitFor()
  // Read once, without polling: by the time the account button is visible, the saved appearance
  // must already apply.
  expect(await looksOf(again)).toEqual(chosen)
})
