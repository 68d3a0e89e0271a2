/*
 * Drives the agent picker in a real browser page against a fixed set of agents and squads.
 * `Runner` holds the selection as a parent would, so a pick travels through `onChange` into state
 * and back to the button's label, which the tests then read.
 */
import { useState } from 'react'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { makeAgent, makeSquad } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { AgentPicker, type AgentAssignee } from './agent-picker.tsx'

/**
 * Fern is the only agent here that can take work. "Night shift" can work through her, while "Lost"
 * can't, because its leader is archived even though that agent has a runtime.
 */
const directory = {
  agents: [
    makeAgent('fern', { name: 'Fern', runtime_id: 'r' }),
    makeAgent('idle', { name: 'Idle' }),
    makeAgent('old', { name: 'Old', runtime_id: 'r', archived_at: '2026-01-01' }),
  ],
  squads: [
    makeSquad('night', { name: 'Night shift', leader_id: 'fern' }),
    makeSquad('lost', { name: 'Lost', leader_id: 'old' }),
    makeSquad('gone', { name: 'Gone', leader_id: 'fern', archived_at: '2026-01-01' }),
  ],
}

function Runner({ initial, emptyOption }: { initial: AgentAssignee | null; emptyOption?: boolean }) {
  const [assignee, setAssignee] = useState(initial)
  return (
    <AgentPicker
      assignee={assignee}
      onChange={setAssignee}
      {...(emptyOption && { emptyOption: { label: 'No target', onSelect: () => setAssignee(null) } })}
    />
  )
}

const trigger = (name: string) => page.getByRole('button', { name })
const row = (name: string) => page.getByRole('option', { name })

it('offers active agents and squads, and says why one can’t take work', async () => {
  await show(<Runner initial={{ type: 'agent', id: 'old' }} />, directory)
  // An archived agent counts as no selection.
  await trigger('Choose an agent or squad').click()
  await expect.element(row('Fern')).toBeEnabled()
  // Fern, Idle, Night shift and Lost remain. The archived "Old" and "Gone" aren't listed, not even
  // as the current selection.
  expect(page.getByRole('option').elements()).toHaveLength(4)
  expect(page.getByRole('option', { selected: true }).elements()).toEqual([])
  for (const name of ['Idle', 'Lost']) await expect.element(row(name)).toBeDisabled()
  await row('Lost').hover({ force: true })
  await expect.element(page.getByText('This squad’s leader has no runtime to work on')).toBeVisible()
  // Without braces, "shift" is typed as five letters into the search, which leaves "Night shift"
  // for Enter to pick.
  await userEvent.keyboard('shift{Enter}')
  await expect.element(trigger('Night shift')).toBeVisible()
})

it('keeps the row for no choice through every search', async () => {
  await show(<Runner initial={{ type: 'agent', id: 'fern' }} emptyOption />, directory)
  await trigger('Fern').click()
  await userEvent.keyboard('nobody')
  // The one option left is "No target", which doesn't have to match the search.
  await vi.waitFor(() => expect(page.getByRole('option').elements()).toHaveLength(1))
  await expect.element(page.getByText('No matches')).toBeVisible()
  await row('No target').click()
  await expect.element(trigger('No target')).toBeVisible()
})
