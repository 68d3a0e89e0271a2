/*
 * Tests that creating a squad stays tied to the workspace in which it began. The fake API switches
 * the window between the two steps and records which workspace the second step addresses.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { getRequestWorkspace, setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { useCreateSquad } from './create-squad.ts'

it('adds the members in the workspace of the squad, although the window has switched to another one', async () => {
  // The current workspace is shared module state, so it is cleared even if the test fails.
  onTestFinished(() => setCurrentWorkspace(null, null))
  setCurrentWorkspace('acme', 'w1')
  const asked: unknown[] = []
  const { createSquad } = useFakeApi({
    createSquad: vi.fn(async () => {
      // Switching before the answer arrives ensures that the member is added after the switch.
      setCurrentWorkspace('other', 'w2')
      return { id: 'squad' }
    }),
    addSquadMember: async () => void asked.push(getRequestWorkspace().slug),
  })
  const { current } = await runHook(createTestCache(), () => useCreateSquad())
  const members = [{ member_type: 'agent', member_id: 'a' } as const]
  await current.mutateAsync({ squad: { name: 'Doors', leader_id: 'b' }, members })
  expect(createSquad).toHaveBeenCalledOnce()
  expect(asked).toEqual(['acme'])
})
