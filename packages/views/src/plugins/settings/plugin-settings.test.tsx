/*
 * Checks that the two plugin forms merge a user's edits with changes made elsewhere instead of
 * overwriting them. The approval form is tested with a server list that changes and answers late,
 * the settings form with a newer installation on the server and with new props. The first two
 * tests look at what reaches the fake server, the last one at what the field displays.
 */
import '@quorvel/ui/styles.css'
import { PluginInstallationSchema } from '@quorvel/core/api/endpoints/plugins.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../../settings/settings.test-support.tsx'
import { ConfigForm } from './config-form.tsx'
import { PluginMCPApproval } from './plugin-mcp-approval.tsx'

it('keeps what was just saved, and what somebody else has withdrawn since the list was loaded', async () => {
  let approved = ['delete']
  // Already resolved, so the first load answers at once. After each approval it is replaced by a
  // promise that stays open until `release` is called.
  let listed = Promise.resolve()
  let release = () => {}
  const listPluginMCPTools = async () => {
    await listed
    return ['read', 'write', 'delete'].map((name) => ({ name, approved: approved.includes(name) }))
  }
  const approvePluginMCPTools = vi.fn(async (..._sent: unknown[]) => {
    approved = _sent.at(-1) as string[]
    // The list with the new approvals arrives late.
    listed = new Promise((resolve) => (release = resolve))
  })
  useFakeApi({ listPluginMCPTools, approvePluginMCPTools })
  const hook = { key: 'h', name: 'Maps', triggers: [] }
  await render(openFen().inWindow(<PluginMCPApproval wsId="w1" installationId="p" hook={hook} canManage />))
  const save = page.getByRole('button')
  await page.getByRole('checkbox', { name: 'read' }).click()
  // The server drops "delete" after the form has loaded it as approved. Sending the form's own
  // state would bring it back.
  approved = []
  await save.click()
  await expect.poll(() => approved).toEqual(['read'])
  await page.getByRole('checkbox', { name: 'write' }).click()
  await save.click()
  // Lets the list that followed the first approval arrive, now that "write" has been ticked. The
  // late list must not undo that tick, and "read" must still be part of what is sent.
  release()
  await expect.poll(() => approved).toEqual(['read', 'write'])
  // The second approval has created another open promise and another `release`, so the new one has
  // to be called as well.
  release()
  await expect.element(page.getByRole('checkbox', { name: 'delete' })).not.toBeChecked()
})

it('keeps the settings that somebody else has changed, also without an event', async () => {
  const installation = (city: string) =>
    PluginInstallationSchema.parse({
      id: 'p',
      config: { city, street: 'Main' },
      config_schema: ['city', 'street'].map((key) => ({ key, label: key, type: 'text' })),
    })
  // Records its arguments, of which the test reads only the last: the values of the latest save.
  const configurePlugin = vi.fn(async (..._sent: unknown[]) => ({}))
  // The server already has the city "Theirs", while the form below is rendered with "Old". Nothing
  // tells the form about it, so it can learn the new value only by asking when it saves.
  useFakeApi({ listPluginInstallations: async () => ({ plugins: [installation('Theirs')] }), configurePlugin })
  await render(openFen().inWindow(<ConfigForm wsId="w1" installation={installation('Old')} canManage />))
  await page.getByRole('textbox', { name: 'street' }).click()
  // Moves to the end of "Main" first, so the street becomes "Main 7" and is the only field the
  // user has edited.
  await userEvent.keyboard('{End} 7')
  await page.getByRole('button').click()
  await expect
    .poll(() => configurePlugin.mock.lastCall?.at(-1))
    .toEqual({ values: { city: 'Theirs', street: 'Main 7' } })
})

it('shows the number that somebody else has saved, until another one is typed', async () => {
  const { inWindow } = openFen()
  const form = (limit: number) =>
    inWindow(
      <ConfigForm
        wsId="w1"
        installation={PluginInstallationSchema.parse({
          id: 'p',
          config: { limit },
          config_schema: [{ key: 'limit', label: 'Limit', type: 'number' }],
        })}
        canManage
      />,
    )
  const { rerender } = await render(form(5))
  const limit = page.getByRole('spinbutton')
  // The field is untouched at this point, so it must follow the new 7.
  await rerender(form(7))
  await expect.element(limit).toHaveValue(7)
  await limit.click()
  // Typed after the 7, this gives "7.50". Its trailing zero would be lost if the field were filled
  // again from the number 7.5.
  await userEvent.keyboard('{End}.50')
  // The field has been edited now, so the 8 from outside must not replace the typed text.
  await rerender(form(8))
  await expect.element(limit).toHaveDisplayValue('7.50')
})
