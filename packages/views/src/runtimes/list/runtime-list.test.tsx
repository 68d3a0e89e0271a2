import '@quorvel/ui/styles.css'
import { parseQoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { MachinePage } from '../machine/machine-page.tsx'
import { RuntimesPage } from '../overview/runtimes-page.tsx'
import { makeProfile, makeRuntime } from '../runtimes.test-support.tsx'

it.each([
  { where: 'the page of its machine', screen: <MachinePage runtimeId="claude" />, runtimes: [makeRuntime()] },
  { where: 'the list of runtimes without a machine', screen: <RuntimesPage />, runtimes: [] },
])('keeps the form of a custom runtime open when its machine registers it, on $where', async ({ screen, runtimes }) => {
  const profile = makeProfile()
  const listRuntimes = vi.fn(() => Promise.resolve(runtimes))
  const { client } = await show(screen, {
    server: {
      listRuntimes,
      listRuntimeProfiles: () => Promise.resolve([profile]),
      getQoderConnection: () => Promise.resolve(parseQoderConnection({ available: true })),
      listChatSessions: () => Promise.resolve([]),
      getRuntimeUsage: () => Promise.resolve([]),
    },
  })
  const pendingRow = page.getByRole('row', { name: 'Careful reviewer' })
  await pendingRow.click({ button: 'right' })
  const pendingElement = pendingRow.element()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  await name.click()
  await userEvent.keyboard('{End} II')

  listRuntimes.mockResolvedValue([
    makeRuntime(),
    makeRuntime({ id: 'registered', name: 'Careful reviewer (desk)', profile_id: profile.id }),
  ])
  await client.refetchQueries({ queryKey: runtimeKeys.all('acme') })
  await expect.poll(() => pendingElement.isConnected).toBe(false)
  await expect.element(name).toHaveValue('Careful reviewer II')
})
