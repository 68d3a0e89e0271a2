/*
 * Runs the approval form against a fake server whose list of approvals changes behind the form's
 * back and whose answers can be held back. The shared variable `approved` plays the server's
 * state, so the polls on it check what was really sent.
 */
import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../../settings/settings.test-support.tsx'
import { PluginMCPApproval } from './plugin-mcp-approval.tsx'

it('keeps what was just saved, and what somebody else has withdrawn since the list was loaded', async () => {
  let approved = ['delete']
  let listed = Promise.resolve()
  let release = () => {}
  const listPluginMCPTools = async () => {
    await listed
    return ['read', 'write', 'delete'].map((name) => ({ name, approved: approved.includes(name) }))
  }
  const approvePluginMCPTools = vi.fn(async (..._sent: unknown[]) => {
    // The names to approve are the last argument of the call, and they replace the whole set.
    approved = _sent.at(-1) as string[]
    // The list with the new approvals arrives late.
    listed = new Promise((resolve) => (release = resolve))
  })
  useFakeApi({ listPluginMCPTools, approvePluginMCPTools })
  const hook = { key: 'h', name: 'Maps', triggers: [] }
  await render(openFen().inWindow(<PluginMCPApproval wsId="w1" installationId="p" hook={hook} canManage />))
  const save = page.getByRole('button')
  await page.getByRole('checkbox', { name: 'read' }).click()
  // Somebody else withdraws "delete" while the form still shows it ticked. The save must therefore
  // send only "read", not "delete" and "read".
  approved = []
  await save.click()
  await expect.poll(() => approved).toEqual(['read'])
  await page.getByRole('checkbox', { name: 'write' }).click()
  await save.click()
  release()
  await expect.poll(() => approved).toEqual(['read', 'write'])
  release()
  await expect.element(page.getByRole('checkbox', { name: 'delete' })).not.toBeChecked()
})
