/*
 * Tests the assignee picker in a browser, from opening it by keyboard to the reported assignment
 * and the recorded pick. The tests fill the store of picks directly, open the picker through a
 * shared helper, and compare the rows on screen or the calls of a mock. The store outlives a
 * single test, so it is emptied before each one.
 */
import {
  rankAssigneePicks,
  selectAssigneePicks,
  useAssigneePicksStore,
  type AssigneePick,
} from '@quorvel/core/issues/stores/assignee-picks.ts'
import { loadPinyin } from '@quorvel/core/lib/pinyin.ts'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { makeAgent } from '../../actors/actors.test-support.tsx'
import { AssigneePicker } from './assignee-picker.tsx'
import { crew, show, type Workspace } from './pickers.test-support.tsx'

/**
 * Reads the picks of the same user and workspace under which `record` writes and the opened picker
 * stores its own picks.
 */
const recorded = () => selectAssigneePicks('mira', 'acme')(useAssigneePicksStore.getState())
const record = (...picks: AssigneePick[]) => {
  for (const pick of picks) useAssigneePicksStore.getState().recordPick('mira', 'acme', pick)
}
const [ann, bob, fern, night, gone, atlas]: AssigneePick[] = [
  { type: 'member', id: 'ann' },
  { type: 'member', id: 'bob' },
  { type: 'agent', id: 'fern' },
  { type: 'squad', id: 'night' },
  { type: 'member', id: 'gone' },
  { type: 'agent', id: 'atlas' },
] as const satisfies AssigneePick[]
beforeEach(() => useAssigneePicksStore.setState({ picks: {} }))

/** Returns the listed names by section. */
function shown() {
  // Reads names from the truncated text of each row, so icons and other parts do not count.
  const names = (root: Element) =>
    [...root.querySelectorAll('[data-picker-item] .truncate')].map(({ textContent }) => textContent)
  // Uses the first child of each group as its heading. The row for nobody is in no group and does
  // not appear. The order of names within a section is compared, the order of the sections is not.
  return Object.fromEntries(
    page
      .getByRole('group')
      .elements()
      .map((group) => [group.firstElementChild!.textContent, names(group)]),
  )
}

async function open(workspace?: Workspace, props: Partial<Parameters<typeof AssigneePicker>[0]> = {}) {
  const onUpdate = vi.fn()
  await show(<AssigneePicker onUpdate={onUpdate} {...props} />, workspace)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  // The keys that the tests type next must reach the search field, so this waits until it has the
  // focus.
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  return onUpdate
}

it('ranks by how often, then by how lately', () => {
  const order = (...picks: AssigneePick[]) => rankAssigneePicks(picks).map(({ id, count }) => `${id} ${count}`)
  // Both have two picks, and the last argument is the latest pick, so "bob" comes before "ann".
  expect(order(ann, bob, ann, bob)).toEqual(['bob 2', 'ann 2'])
  expect(order(ann, ann, bob)).toEqual(['ann 2', 'bob 1'])
})

it.each<{ who: string; workspace?: Workspace; offered: object }>([
  {
    who: 'a member sees whom they may give work',
    offered: {
      Members: ['Mira Halvorsen', 'Priya Raman', '王小明'],
      Agents: ['Fern', 'Atlas'],
      Squads: ['Night shift'],
    },
  },
  {
    who: 'a guest sees people only',
    workspace: { members: crew.members.map((member) => ({ ...member, role: 'guest' as const })) },
    offered: { Members: ['Mira Halvorsen', 'Priya Raman', '王小明'] },
  },
  {
    who: 'an archived leader takes the squad along',
    workspace: { agents: [makeAgent('atlas', { runtime_id: 'r', owner_id: 'mira', archived_at: '2026-01-01' })] },
    offered: { Members: ['Mira Halvorsen', 'Priya Raman', '王小明'] },
  },
])('$who', async ({ workspace, offered }) => {
  await open(workspace)
  // A section without entries must be missing altogether; one with an empty list would fail the
  // comparison.
  expect(shown()).toEqual(offered)
})

it('begins with the three most picked who are still there, until somebody searches', async () => {
  // The counts are 3 for "gone" and "night", 2 for "fern", and 1 for "atlas" and "wang". "gone" is
  // not in the workspace and takes up no place; "wang" gets the third one before "atlas" because
  // it was picked later.
  record(gone, gone, gone, fern, fern, night, night, night, atlas, { type: 'member', id: 'wang' })
  await open()
  expect(shown()).toEqual({
    Recent: ['Night shift', 'Fern', '王小明'],
    Members: ['王小明', 'Mira Halvorsen', 'Priya Raman'],
    Agents: ['Fern', 'Atlas'],
    Squads: ['Night shift'],
  })
  await userEvent.keyboard('fe')
  expect(shown()).toEqual({ Agents: ['Fern'] })
})

it('finds a Chinese name by how it is read, and remembers the pick', async () => {
  const onUpdate = await open()
  await userEvent.keyboard('wxm')
  // The text is typed before the readings are awaited, so the list has to catch up with a search
  // that is already there. Hence the poll below.
  await loadPinyin()
  await expect.poll(shown).toEqual({ Members: [expect.any(String)] })
  await userEvent.keyboard('{Enter}')
  expect(onUpdate.mock.calls).toEqual([[{ assignee_type: 'member', assignee_id: 'wang' }]])
  expect(recorded()).toEqual([{ type: 'member', id: 'wang' }])
})

it('remembers neither who has the issue already nor nobody', async () => {
  const onUpdate = await open({}, { assigneeType: 'agent', assigneeId: 'fern' })
  await userEvent.keyboard('fern{Enter}')
  await expect.element(page.getByRole('combobox')).not.toBeInTheDocument()
  // The picker has closed after the first pick. This Enter opens it again, which requires that the
  // trigger has the focus.
  await userEvent.keyboard('{Enter}')
  await page.getByRole('option', { name: 'Unassigned' }).click()
  expect(onUpdate.mock.calls).toEqual([
    [{ assignee_type: 'agent', assignee_id: 'fern' }],
    [{ assignee_type: null, assignee_id: null }],
  ])
  // Both choices reached `onUpdate`, yet neither was recorded.
  expect(recorded()).toEqual([])
})

it('is never covered by the card of the assignee, wherever the pointer rests', async () => {
  const card = () => document.querySelector('[data-slot=hover-card-content]')
  await show(<AssigneePicker onUpdate={vi.fn()} assigneeType="agent" assigneeId="fern" />)
  const avatar = document.querySelector('[data-slot=hover-card-trigger]')!
  // Puts the focus on the trigger, so that Enter can later open the picker while the pointer stays
  // on the avatar.
  await userEvent.tab()
  await userEvent.hover(avatar)
  await expect.poll(card).not.toBeNull()
  await userEvent.keyboard('{Enter}')
  await expect.poll(card).toBeNull()

  // Takes the pointer off the avatar first, so that returning to it is a new hover, now with the
  // picker open.
  await page.getByRole('option', { name: 'Unassigned' }).hover()
  await userEvent.hover(avatar)
  await new Promise((resolve) => setTimeout(resolve, 800)) // a card would have come by now
  expect(card()).toBeNull()
  await userEvent.unhover(avatar)
})

it('marks nobody when several issues differ', async () => {
  await open({}, { mixed: true })
  // Not even the row for nobody is selected, although no assignee is given. Without `mixed` it
  // would be.
  expect(page.getByRole('option', { selected: true }).elements()).toEqual([])
})
