/*
 * Runs the whole skill list in a real browser against a fake server, and checks batch actions,
 * permissions, focus and the label filter. `openList` renders the page and returns the server's
 * mocks, so a test can act through the interface and then compare the calls. The server keeps its
 * own list of skills and refuses requests about "pears", which gives the tests a partial failure.
 * Calling `accept` ends that refusal.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { SkillSchema } from '@quorvel/core/api/endpoints/skills.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { crew, show } from '../../issues/pickers/pickers.test-support.tsx'
import { SkillList } from './skill-list.tsx'

// The columns and the toolbar depend on the available width, so each test starts from the same
// desktop size.
beforeEach(() => page.viewport(1280, 800))

/**
 * The id equals the name, so that recorded calls can be compared with readable names. The creator
 * is 'mira', which decides who may edit, and the GitHub origin makes the skills updatable.
 */
const skillNamed = (name: string) =>
  SkillSchema.parse({ id: name, name, created_by: 'mira', workspace_id: 'acme', origin: { type: 'github' } })

/** Opens the list with a server that rejects all requests about "pears" until the test changes that. */
async function openList(names = ['apples', 'pears', 'plums'], userId = 'mira', labels: string[] = []) {
  // The server's current state. Deletions replace this array, and `listSkills` returns it, so a
  // refetch sees what is really left.
  let held = names.map(skillNamed)
  let isRefusing = true
  // Throws before the caller changes anything, so a refused skill stays in `held`.
  const refuse = (id: string) => {
    if (isRefusing && id === 'pears') throw new ApiError('Pears are busy.', 409, 'Conflict')
  }
  const deleteSkill = vi.fn(async (id: string) => {
    refuse(id)
    held = held.filter((one) => one.id !== id)
  })
  const refreshSkill = vi.fn(async (id: string) => {
    refuse(id)
    return skillNamed(id)
  })
  const addAgentSkills = vi.fn(async (_agentId: string, _choice: { skill_ids: string[] }) => {})
  // Fern already has one of the three skills, which lets a test see that only the missing ones are
  // added.
  const fern = { ...crew.agents[0]!, skills: [{ id: 'apples', name: 'apples' }] }
  await show(
    <>
      <div style={{ height: 600 }}>
        <SkillList />
      </div>
      <Toaster />
    </>,
    {
      userId,
      agents: [fern, ...crew.agents.slice(1)],
      server: {
        listSkills: async () => held,
        // Label ids equal their names too.
        listLabels: async () => ({ labels: labels.map((name) => ({ id: name, name, color: '#888888' })) }),
        deleteSkill,
        refreshSkill,
        addAgentSkills,
      },
    },
  )
  // `accept` changes the variable that `refuse` reads at each call, so it also affects the list
  // that is already open.
  return { deleteSkill, refreshSkill, addAgentSkills, accept: () => (isRefusing = false) }
}

const bar = () => page.getByRole('toolbar')
const dialog = () => page.getByRole('dialog')
/**
 * Waits for the last skill first, because a click before the rows have loaded would have nothing
 * to select. The first checkbox on the page stands for all rows.
 */
async function selectAll() {
  await expect.element(page.getByText('plums')).toBeVisible()
  await page.getByRole('checkbox').first().click()
}

it('shows what is left when a deletion fails, and deletes only that the next time', async () => {
  const { deleteSkill, accept } = await openList()
  await selectAll()
  await bar().getByRole('button', { name: 'Delete' }).click()
  // The deletion asks in an `alertdialog`, which the `dialog` helper doesn't find, since that is a
  // different role.
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('Pears are busy.')).toBeVisible()
  // Apples are gone and pears failed, so pears and plums remain: the open question counts down
  // from 3 to 2.
  await expect.element(question.getByText('Delete 2 skills?')).toBeVisible()
  await expect.element(page.getByText('apples')).not.toBeInTheDocument()

  accept()
  await question.getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('2 skills deleted')).toBeVisible()
  // The first run stops at the refused pears and never reaches plums. The second run starts with
  // pears again and leaves out apples, which were already deleted.
  expect(deleteSkill.mock.calls.map(([id]) => id)).toEqual(['apples', 'pears', 'pears', 'plums'])
  // With no skills left, the page shows its introduction instead of an empty table.
  await expect.element(page.getByText('Teach it once')).toBeVisible()
})

it('gives agents only the skills that they lack', async () => {
  const { addAgentSkills } = await openList()
  await selectAll()
  await bar().getByRole('button', { name: 'Add to agents' }).click()
  await expect.element(dialog().getByText('Has 1 of 3')).toBeVisible()
  await dialog().getByRole('button', { name: /Fern/ }).click()
  // Searching also shows the agents of other users. An agent that the search hides stays selected.
  await dialog().getByRole('textbox').fill(' OTIS ')
  // The search text has capitals and outer spaces, and Otis must still be found.
  await dialog().getByRole('button', { name: /Otis/ }).click()
  await dialog().getByRole('button', { name: 'Add to 2' }).click()
  await expect.element(page.getByText('Added to 2 agents')).toBeVisible()
  // Fern gets two ids because she has apples already, and Otis gets all three.
  expect(addAgentSkills.mock.calls).toEqual([
    ['fern', { skill_ids: ['pears', 'plums'] }],
    ['otis', { skill_ids: ['apples', 'pears', 'plums'] }],
  ])
})

it('updates the others when one source fails, and keeps the selection', async () => {
  const { refreshSkill } = await openList()
  await selectAll()
  await bar().getByRole('button', { name: 'Update' }).click()
  await dialog().getByRole('button', { name: 'Update 3 skills' }).click()
  // Unlike the deletion, updating goes on after a failure: all three are requested, pears fail,
  // and the other two count as updated.
  await expect.element(page.getByText('2 skills updated, 1 failed')).toBeVisible()
  expect(refreshSkill).toHaveBeenCalledTimes(3)
  await expect.element(bar()).toHaveAccessibleName('3 selected')
})

it('offers members nothing that they may not do to the skills of others', async () => {
  await openList(undefined, 'priya')
  await selectAll()
  // The skills belong to 'mira', so 'priya' may not edit them. The buttons are marked by
  // `aria-disabled` because they stay focusable.
  for (const name of ['Update', 'Delete'])
    await expect.element(bar().getByRole('button', { name })).toHaveAttribute('aria-disabled', 'true')
  await page.getByRole('button', { name: 'All skills' }).click()
  await page.getByRole('menuitemradio', { name: /My skills/ }).click()
  // None of the skills were created by 'priya'. The workspace does have skills, so the message is
  // about matches and not the introduction.
  await expect.element(page.getByText('No skills match')).toBeVisible()
})

it.each([
  ['Write a skill', 'Name'],
  ['Import from an address', 'Address'],
])('%s: gives the focus to the first field, and back to the button when the dialog closes', async (method, field) => {
  await openList()
  const add = page.getByRole('button', { name: 'New skill' })
  await expect.element(add).toBeVisible()
  // Opens the menu by keyboard from a focused button, since that button is where the focus has to
  // return at the end.
  add.element().focus()
  await userEvent.keyboard('{Enter}')
  const item = page.getByRole('menuitem', { name: method })
  await expect.element(item).toBeVisible()
  item.element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(dialog().getByRole('textbox', { name: field })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(add).toHaveFocus()
})

it('finds a label for the filter by keyboard', async () => {
  await openList(undefined, undefined, ['Docs', 'Review', 'Setup'])
  await expect.element(page.getByText('plums')).toBeVisible()
  ;(page.getByRole('button', { name: 'Filter' }).element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('menuitem', { name: 'Usage' })).toHaveFocus()
  // End moves to the last section, which is the labels, and the right arrow opens its submenu.
  await userEvent.keyboard('{End}{ArrowRight}')
  const field = page.getByRole('textbox', { name: 'Search labels' })
  await expect.element(field).toHaveFocus()
  // In the empty field, the left arrow must still close the submenu instead of being kept by the
  // input.
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(field).not.toBeInTheDocument()
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(field).toHaveFocus()
  // The letters must land in the field and not trigger the menu's own search by first letters.
  await userEvent.keyboard('rev')
  await expect.element(field).toHaveValue('rev')
  // Of the three labels only "Review" contains "rev", so one step down from the field reaches it.
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(page.getByRole('menuitemcheckbox', { name: 'Review' })).toBeChecked()
})
