import '@quorvel/ui/styles.css'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { CloudRuntimeDialog } from './cloud-runtime-dialog.tsx'

it('starts a machine with the usual disk if the size is empty, but not if it is invalid', async () => {
  const createCloudRuntimeNode = vi.fn((..._sent: unknown[]) => Promise.resolve({}))
  const screen = (
    <>
      <Toaster />
      <CloudRuntimeDialog onClose={() => {}} />
    </>
  )
  await show(screen, { server: { listCloudRuntimeNodes: () => Promise.resolve([]), createCloudRuntimeNode } })
  const start = page.getByRole('button', { name: 'Start', exact: true })
  await page.getByRole('spinbutton', { name: 'Disk in GB' }).click()
  await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}{Backspace}-')
  await start.click()
  await expect.element(page.getByText('The disk size must be a whole number above 0')).toBeVisible()
  expect(createCloudRuntimeNode).not.toHaveBeenCalled()

  await page.getByRole('spinbutton', { name: 'Disk in GB' }).click()
  await userEvent.keyboard('{End}{Backspace}')
  await start.click()
  await expect
    .poll(() => createCloudRuntimeNode.mock.lastCall?.at(-1))
    .toEqual({ instance_type: 'medium', disk_size_gb: 40 })
})
