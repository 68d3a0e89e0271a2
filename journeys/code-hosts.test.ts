import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { accountButton } from './support/navigation.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

it('installs the app of a code host in the browser, and goes on with its repositories', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await accountButton(page).waitFor()
  await page.keyboard.press('Control+,')
  await page.getByRole('link', { name: 'Source control' }).click()
  await page.getByRole('button', { name: 'Add account' }).click()
  const address = await until('the page of the code host', async () =>
    (await application.shell.records()).openedAddresses.find((opened) => opened.includes('/practice-github/')),
  )
  await fetch(address)

  const picker = page.getByRole('dialog', { name: 'Add repositories from GitHub' })
  await picker.getByText('larkfield-2/app', { exact: true }).waitFor()
  await picker.getByRole('checkbox', { name: 'All shown' }).click()
  await picker.getByRole('checkbox', { name: 'larkfield-2/billing', exact: false }).first().click()
  await picker.getByRole('button', { name: 'Add 1 repository' }).click()
  await page.getByText('https://github.com/larkfield-2/billing.git').waitFor()
  await expect.poll(() => picker.count()).toBe(0)
})
