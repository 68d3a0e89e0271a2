/*
 * Opens the edit form of a custom runtime that is still pending, lets the server report it as
 * registered, and checks that the form and the text typed into it survive the refetch.
 */
import '@quorvel/ui/styles.css'
import { parseQoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { MachinePage } from '../machine/machine-page.tsx'
import { makeProfile, makeRuntime } from '../runtimes.test-support.tsx'

it('keeps the form of a custom runtime open when its machine registers it', async () => {
  const profile = makeProfile()
  const listRuntimes = vi.fn(() => Promise.resolve([makeRuntime()]))
  const { client } = await show(<MachinePage runtimeId="claude" />, {
    server: {
      listRuntimes,
      listRuntimeProfiles: () => Promise.resolve([profile]),
      getQoderConnection: () => Promise.resolve(parseQoderConnection({ available: true })),
      listChatSessions: () => Promise.resolve([]),
      getRuntimeUsage: () => Promise.resolve([]),
    },
  })
  await page.getByRole('row', { name: 'Careful reviewer' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  await name.click()
  await userEvent.keyboard('{End} II')

  // The new entry has its own id but carries the profile's id as profile_id. The list therefore
  // swaps the pending runtime for a registered one while the row id, which prefers profile_id,
  // stays the same.
  listRuntimes.mockResolvedValue([
    makeRuntime(),
    makeRuntime({ id: 'registered', name: 'Careful reviewer (desk)', profile_id: profile.id }),
  ])
  await client.refetchQueries({ queryKey: runtimeKeys.all('acme') })
  // The cache must hold both runtimes before the field is checked, or the last assertion would
  // prove nothing about the swap.
  await expect.poll(() => client.getQueryData(runtimeKeys.list('acme'))).toHaveLength(2)
  await expect.element(name).toHaveValue('Careful reviewer II')
})
