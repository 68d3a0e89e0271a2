/*
 * Checks the webhook parts of an autopilot in a browser page: building and masking the address,
 * hiding it in its field, reading a payload, editing event filters and listing deliveries. The
 * pure functions run through tables of cases, while the components are rendered with `show`, whose
 * `server` option supplies the API methods a test relies on. The config store is shared between
 * the tests and is reset after each one, because the filter test switches a feature on in it.
 */
import '@quorvel/ui/styles.css'
import type { AutopilotDelivery, AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { configStore, resetConfigStore } from '@quorvel/core/config/config-store.ts'
import { useState } from 'react'
import { toast } from 'sonner'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { WebhookDeliveriesSection } from './deliveries-section.tsx'
import { EditWebhookTriggerDialog } from './edit-webhook-trigger-dialog.tsx'
import { readEnvelope } from './webhook-payload-preview.tsx'
import { WebhookUrlField } from './webhook-url-field.tsx'
import { buildAutopilotWebhookUrl, maskAutopilotWebhookUrl } from './webhook-url.ts'

beforeEach(() => page.viewport(1280, 800))
afterEach(resetConfigStore)
// Success toasts are stubbed for the whole module, as the tests render no toaster of their own.
vi.spyOn(toast, 'success').mockReturnValue('')
/**
 * The exact match keeps a short name such as "Save" from also hitting a button whose longer label
 * contains it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

// A full `webhook_url` wins over the API base. Otherwise the path is joined to the base with one
// slash, whether the base ends in one or the path lacks one. An empty base falls back to the
// origin of the page, and a trigger with neither field has no address.
it.each([
  [{ webhook_url: 'https://out.example/h/s' }, 'https://api.example', 'https://out.example/h/s'],
  [{ webhook_path: '/h/s' }, 'https://api.example/', 'https://api.example/h/s'],
  [{ webhook_path: 'h/s' }, '', 'https://page.example/h/s'],
  [{}, 'https://api.example', undefined],
])('builds the address of %o', (trigger, apiBaseUrl, url) => {
  expect(buildAutopilotWebhookUrl({ trigger, apiBaseUrl, currentOrigin: 'https://page.example' })).toBe(url)
  // The masked form has to leave out the path, whichever way the address was built.
  expect(maskAutopilotWebhookUrl(url ?? '')).not.toContain('/h/s')
})

it('hides the next address after a reveal', async () => {
  // The token lives in a parent component so that `url` changes while the same field stays
  // mounted. Mounting a new field would hide the address anyway and prove nothing.
  function Row() {
    const [token, setToken] = useState('first')
    return (
      <WebhookUrlField
        url={`https://team.example/${token}`}
        actions={
          <button type="button" onClick={() => setToken('second')}>
            Rotate
          </button>
        }
      />
    )
  }
  await show(<Row />)
  await press('Show address')
  await expect.element(page.getByText('https://team.example/first')).toBeVisible()
  await press('Rotate')
  await expect.element(page.getByRole('button', { name: 'Show the hidden webhook address' })).toBeVisible()
  // The text of the whole document is searched, so the new token may not turn up outside the field
  // either.
  expect(document.body.textContent).not.toContain('second')
})

// The first payload is an envelope, so its event and its inner payload are taken out, and a
// `receivedAt` that is a number is reported as undefined. The second has a null `eventPayload` and
// no event, and is printed whole. A bare string is printed as JSON, with its quotes.
it.each([
  [{ event: 'push', eventPayload: [1], request: { receivedAt: 5, contentType: 'a/b' } }, 'push', '[\n  1\n]'],
  [{ eventPayload: null }, undefined, '{\n  "eventPayload": null\n}'],
  ['text', undefined, '"text"'],
])('reads the payload %j', (payload, event, text) => {
  expect(readEnvelope(payload)).toMatchObject({ event, text, receivedAt: undefined })
})

it('shows what is missing in a filter, and saves it once it is complete', async () => {
  // Set before the dialog is rendered, since the test goes on to add a condition.
  configStore.getState().setWebhookPayloadConditionsSupported(true)
  const updateAutopilotTrigger = vi.fn<(...args: unknown[]) => Promise<void>>(() => Promise.resolve())
  const trigger = {
    id: 't',
    kind: 'webhook',
    label: null,
    enabled: true,
    event_filters: [],
  } as unknown as AutopilotTrigger
  await show(<EditWebhookTriggerDialog open autopilotId="a" trigger={trigger} onOpenChange={() => {}} />, {
    server: { updateAutopilotTrigger },
  })
  // Nothing has been changed yet, so there is nothing to save.
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled()
  await press('Add event')
  await press('Add condition')
  await page.getByLabelText('Path in the payload').fill('a..b')
  // An incomplete filter does not disable the button. The click moves the focus to the empty event
  // field, explains that the path `a..b` is malformed, and sends nothing.
  await press('Save')
  await expect.element(page.getByLabelText('Event', { exact: true })).toHaveFocus()
  await expect.element(page.getByText(/parted by single dots/)).toBeVisible()
  expect(updateAutopilotTrigger).not.toHaveBeenCalled()

  await page.getByLabelText('Event', { exact: true }).fill('push')
  await page.getByLabelText('Path in the payload').fill('a.b')
  await page.getByLabelText('Value').fill('42')
  await press('Save')
  // The typed text "42" is sent as the number 42. The test picks no operator, so `eq` is the one
  // that a new condition starts with.
  const event_filters = [{ event: 'push', conditions: [{ path: 'a.b', op: 'eq', value: 42 }] }]
  await expect.poll(() => updateAutopilotTrigger.mock.calls).toEqual([['a', 't', { event_filters }]])
})

/**
 * The status doubles as the id, so deliveries within one test need different statuses. The given
 * fields are spread last and override the defaults.
 */
const delivery = (fields: Partial<AutopilotDelivery>) =>
  ({
    id: fields.status,
    event: 'push',
    provider: '',
    received_at: '2026-03-05T09:00:00Z',
    attempt_count: 1,
    ...fields,
  }) as AutopilotDelivery

it('says why a delivery started nothing, and which can be processed again', async () => {
  const deliveries = [
    delivery({ status: 'ignored', error: 'trigger_disabled', signature_status: 'missing' }),
    delivery({ status: 'rejected', signature_status: 'invalid', attempt_count: 2 }),
  ]
  await show(<WebhookDeliveriesSection autopilotId="a" hasWebhookTrigger />, {
    server: {
      listAutopilotDeliveries: async () => ({ deliveries }),
      // The body comes with the single delivery and not with the list. Its 5000 characters exceed
      // what the dialog displays.
      getAutopilotDelivery: async (_id: string, id: string) => ({
        ...deliveries.find((one) => one.id === id),
        raw_body: 'x'.repeat(5000),
      }),
    },
  })
  await expect.element(page.getByText('2 attempts')).toBeVisible()
  await page.getByText('The webhook was off').click()
  await expect.element(page.getByRole('button', { name: 'Process again' })).toBeEnabled()
  await expect.element(page.getByText('Copy to get all of it.')).toBeInTheDocument()
  // Counting the letter ignores whatever else the element contains: 4096 of the 5000 characters
  // are rendered, and the hint above points to copying for the rest.
  expect(document.querySelector('pre')!.textContent.match(/x/g)).toHaveLength(4096)
  await press('Close')
  await page.getByText('Rejected').click()
  await expect.element(page.getByText('A delivery with an invalid signature is not processed.')).toBeVisible()
  // A missing signature left the button enabled for the ignored delivery, whereas an invalid one
  // rules out another attempt.
  await expect.element(page.getByRole('button', { name: 'Process again' })).toBeDisabled()
})
