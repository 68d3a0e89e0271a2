/*
 * Builds an autopilot with a webhook in the window, then posts to its address like an outside shop
 * would. The filter is set so that one delivery is ignored and one starts a run; after the filter
 * is changed, the ignored one is processed again. At the end the lists read from the server must
 * agree with what the page showed, and replacing the address must make the old one useless.
 */
import type { AutopilotDelivery, AutopilotRun, AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

it('creates an autopilot with a webhook, filters what it receives, and processes a delivery again', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  const dialog = page.getByRole('dialog')
  // Passing an empty path reads the list of autopilots; a path with an id reads one of them or
  // what belongs to it.
  const read = <Answer>(path: string) => callServer<Answer>(server, `GET /api/autopilots${path}`)

  await page.getByText('Auto', { exact: true }).click()
  await page.getByRole('main').getByRole('button', { name: 'New autopilot' }).click()
  await dialog.getByLabel('Name').fill('Greet new customers')
  await dialog.getByRole('textbox', { name: 'Prompt' }).fill('Write them two friendly lines. practice:long')
  await dialog.getByRole('button', { name: /Choose an agent or squad/ }).click()
  await page.getByRole('option', { name: 'Atlas' }).click()
  await dialog.getByRole('button', { name: 'Webhook' }).click()
  await dialog.getByRole('button', { name: /^Only run/ }).click()
  await dialog.getByRole('button', { name: 'Create autopilot' }).click()

  await dialog.getByRole('button', { name: 'Show address' }).click()
  // The address is taken from the dialog before it is closed, since the requests below need it.
  const address = (await dialog.getByText(/^http/).textContent()) ?? ''
  await dialog.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('row', { name: /Greet new customers/ }).click()

  await page.getByRole('button', { name: 'Edit webhook' }).click()
  await dialog.getByRole('button', { name: 'Add event' }).click()
  await dialog.getByLabel('Event', { exact: true }).fill('customer')
  await dialog.getByRole('button', { name: 'Add condition' }).click()
  await dialog.getByLabel('Path in the payload').fill('order.total')
  await dialog.getByLabel('Value').fill('100')
  await dialog.getByRole('button', { name: 'Save' }).click()
  await page.getByText('customer · 1 condition').waitFor()

  // The event name travels in a header and the amount in the body, matching the two parts of the
  // filter: the event and the path order.total. A different address can be given for the check
  // after the replacement.
  const send = (total: number, to = address) =>
    fetch(to, { method: 'POST', headers: { 'x-shop-event': 'customer' }, body: JSON.stringify({ order: { total } }) })
  // With the condition at 100, the delivery of 20 is ignored and the one of 100 starts a run. They
  // are sent one after the other so that their order in the lists is fixed.
  await send(20)
  await send(100)
  await page.getByText('A condition was not met · order.total').click()
  // The dialog names both sides of the failed comparison: the expected 100 and the received 20.
  await dialog.getByText('order.total is 100').waitFor()
  await dialog.getByText('20', { exact: true }).waitFor()
  await page.keyboard.press('Escape')

  // The run has no issue. After it was stopped, its row must be updated without a reload.
  await page.getByRole('button', { name: 'Stop run' }).click()
  await page.getByRole('button', { name: 'Stop run' }).waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'Edit webhook' }).click()
  // The condition now asks for 20, so the delivery that was ignored will pass when it is processed
  // again.
  await dialog.getByLabel('Value').fill('20')
  await dialog.getByRole('button', { name: 'Save' }).click()
  // Waits for the dialog to go, because the same locator is used next for the dialog of the
  // delivery.
  await dialog.waitFor({ state: 'detached' })
  await page.getByText('A condition was not met · order.total').click()
  await dialog.getByRole('button', { name: 'Process again' }).click()
  await page.getByText('Repeated').waitFor()

  const { autopilots } = await read<{ autopilots: { id: string; title: string }[] }>('')
  const { id } = autopilots.find(({ title }) => title === 'Greet new customers')!
  const { deliveries } = await read<{ deliveries: AutopilotDelivery[] }>(`/${id}/deliveries`)
  // Newest first: the repetition of 20, then 100, then the first 20. Processing again adds an
  // entry and leaves the ignored one as it was.
  expect(deliveries.map(({ status }) => status)).toEqual(['dispatched', 'dispatched', 'ignored'])
  const runs = await read<AutopilotRun[]>(`/${id}/runs`)
  // Two runs for three deliveries, since the ignored one started none.
  expect(runs.map(({ source }) => source)).toEqual(['webhook', 'webhook'])

  await page.getByRole('button', { name: 'Replace address' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Replace address' }).click()
  await page.getByText('Address replaced').waitFor()
  expect((await send(100)).status).toBe(404)
  const { triggers } = await read<{ triggers: AutopilotTrigger[] }>(`/${id}`)
  // An amount of 1 does not meet the condition of 20, yet the answer is 202: the sender learns
  // that the delivery was accepted, not whether it passed the filter.
  expect((await send(1, triggers[0]!.webhook_url)).status).toBe(202)
})
