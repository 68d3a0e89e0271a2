/*
 * Links the application with something outside it, in two tests that each have a server of their
 * own. Both begin in the window, then fetch an address themselves in place of the person's browser
 * or phone, and wait until the window shows the result. The first test takes that address from the
 * shell's records, the second from a response of the server.
 */
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'

it('connects an account in the browser, and shows it when the person comes back', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await goTo(page, '/larkfield/apps/amber_desk')
  await page.getByRole('tab', { name: 'Amber Desk' }).waitFor()
  const row = page.locator('[data-account-row="team:amber_desk"]')
  await row.getByRole('button', { name: 'Reconnect' }).click()
  await page.getByRole('button', { name: 'Continue in the browser' }).click()
  // Gives the latest address that the shell has recorded, or undefined while there is none, in
  // which case the poll below tries again.
  const opened = async () => (await application.shell.records()).openedAddresses.at(-1)
  await expect.poll(opened).toContain('/practice-apps/connect/')
  await fetch((await opened()) ?? '')
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await row.getByText('Connected', { exact: true }).waitFor()
})

it('connects an agent to Weixin once the code has been scanned', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await goTo(page, '/larkfield/settings?tab=channels')
  const row = page.locator('[data-channel=weixin]')
  await row.getByRole('button', { name: 'Connect' }).click()
  const dialog = page.getByRole('dialog', { name: 'Connect an agent' })
  await dialog.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Atlas' }).click()
  // Registered before the click, because a response that arrives in between would otherwise be
  // missed.
  const begun = page.waitForResponse((response) => response.url().endsWith('/poll'))
  await dialog.getByRole('button', { name: 'Weixin' }).click()
  const { qr_code_url } = (await (await begun).json()) as { qr_code_url: string }
  await fetch(`${qr_code_url}?answer=confirm`)
  await row.getByRole('link', { name: 'Atlas' }).waitFor()
  await expect.poll(() => dialog.count()).toBe(0)
})
