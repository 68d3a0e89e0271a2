import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { makeAgent } from '../actors/actors.test-support.tsx'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { useCancelAgentRuns, useUpdateAgentAction } from './use-agent-actions.ts'

function Controls() {
  const update = useUpdateAgentAction()
  const cancelRuns = useCancelAgentRuns()
  const [outcome, setOutcome] = useState('')
  const rename = () =>
    update('fern', { name: 'Ivy' }).then(
      () => setOutcome('saved'),
      () => setOutcome('told of the failure'),
    )
  return (
    <>
      <button onClick={() => void rename()}>Rename</button>
      <button onClick={() => void cancelRuns('fern')}>Stop runs</button>
      <output>{outcome}</output>
      <Toaster />
    </>
  )
}

const press = (name: string) => page.getByRole('button', { name }).click()

it('says how a change went, and tells the field of a failure', async () => {
  const updateAgent = vi.fn().mockRejectedValueOnce(new Error('The name is taken.'))
  updateAgent.mockResolvedValue(makeAgent('fern', { name: 'Ivy' }))
  const { client } = await show(<Controls />, { server: { updateAgent } })
  await press('Rename')
  await expect.element(page.getByText('The name is taken.')).toBeVisible()
  await expect.element(page.getByText('told of the failure')).toBeVisible()
  await press('Rename')
  await expect.element(page.getByText('Agent saved')).toBeVisible()
  expect(client.getQueryData(workspaceKeys.agent('acme', 'fern'))).toMatchObject({ name: 'Ivy' })
  // Other changes can contain secrets.
  await expect.poll(() => client.getMutationCache().getAll()).toEqual([])
})

it('says how many runs were stopped', async () => {
  const cancelAgentTasks = vi.fn().mockResolvedValueOnce(2).mockResolvedValueOnce(0)
  cancelAgentTasks.mockRejectedValue(new Error('You may not do that.'))
  await show(<Controls />, { server: { cancelAgentTasks } })
  for (const text of ['2 runs stopped', 'No runs to stop', 'You may not do that.']) {
    await press('Stop runs')
    await expect.element(page.getByText(text)).toBeVisible()
  }
})
