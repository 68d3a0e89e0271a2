import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../../settings/settings.test-support.tsx'
import { PluginMCPApproval } from './plugin-mcp-approval.tsx'

it('keeps an approval that was just saved when another tool is chosen before the list is back', async () => {
  const tools = ['read', 'write'].map((name) => ({ name, description: '', approved: false, drifted: false }))
  const listPluginMCPTools = vi
    .fn<() => Promise<object[]>>()
    .mockResolvedValueOnce(tools)
    .mockReturnValue(new Promise(() => {}))
  const approvePluginMCPTools = vi.fn(async (..._sent: unknown[]) => ({}))
  useFakeApi({ listPluginMCPTools, approvePluginMCPTools })
  const hook = { key: 'h', name: 'Maps', triggers: [] }
  await render(openFen().inWindow(<PluginMCPApproval wsId="w1" installationId="p" hook={hook} canManage />))
  const save = page.getByRole('button')
  await page.getByRole('checkbox', { name: 'read' }).click()
  await save.click()
  await expect.poll(() => listPluginMCPTools.mock.calls.length).toBe(2)
  await page.getByRole('checkbox', { name: 'write' }).click()
  await save.click()
  await expect
    .poll(() => approvePluginMCPTools.mock.calls.map((call) => call.at(-1)))
    .toEqual([['read'], ['read', 'write']])
})
