/*
 * Deletes a runtime through the menu of its settings page in a real browser, then checks that the
 * page shows neither the old heading nor the not-found message.
 */
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { makeRuntime } from '../runtimes.test-support.tsx'
import { RuntimeSettingsPage } from './runtime-settings-page.tsx'

it('does not call a runtime missing that was just deleted here', async () => {
  await page.viewport(1280, 900)
  // Reassigned by the fake `deleteRuntime`, so a list request made after the deletion gets an
  // empty list.
  let runtimes = [makeRuntime()]
  await show(
    <div className="h-screen">
      <RuntimeSettingsPage machineId="local:desk" runtimeId="claude" />
    </div>,
    {
      agents: [],
      server: {
        listRuntimes: () => Promise.resolve(runtimes),
        listRuntimeProfiles: () => Promise.resolve([]),
        getRuntimeUsage: () => Promise.resolve([]),
        deleteRuntime: async () => void (runtimes = []),
      },
    },
  )
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Delete runtime…' }).click()
  await page.getByRole('button', { name: 'Delete runtime', exact: true }).click()
  // Waits until the page has reacted to the deletion. Before that, the check below would pass
  // without proving anything.
  await expect.element(page.getByRole('heading', { name: 'Claude' })).not.toBeInTheDocument()
  await expect.element(page.getByText('Runtime not found')).not.toBeInTheDocument()
})
