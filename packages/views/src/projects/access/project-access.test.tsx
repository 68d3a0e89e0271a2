/*
 * Drives the access dialog in a browser with faked server replies. `open` renders the control for
 * one project and clicks its button, and the tests then use the dialog by its visible names. They
 * check both what is shown and which requests were sent, including none where a question, the
 * network or missing rights hold a change back.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { onlineManager } from '@tanstack/react-query'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ProjectAccessControl } from './project-access-control.tsx'

/**
 * The lead is always priya, so tests with another user see the rules for somebody who isn't the
 * lead.
 */
const project = (visibility: 'workspace' | 'private'): Project => ({
  id: 'apollo',
  workspace_id: 'acme',
  title: 'Apollo',
  status: 'planned',
  created_at: '2026-01-01',
  lead_type: 'member',
  lead_id: 'priya',
  visibility,
})
/**
 * Signs in as mira unless told otherwise. Entries in `server` replace the default replies of the
 * same name.
 */
const open = async (shown: Project, memberIds: string[], server = {}, userId = 'mira') => {
  const screen = await show(<ProjectAccessControl project={shown} />, {
    userId,
    projects: [shown],
    server: {
      // Only a private project reports a manager, and it is the same person as the lead.
      listProjectMembers: async () => ({
        members: memberIds.map((user_id) => ({ user_id })),
        total: memberIds.length,
        manager_id: shown.visibility === 'private' ? 'priya' : null,
      }),
      listProjects: async () => ({ projects: [shown], total: 1 }),
      ...server,
    },
  })
  // The button's name continues with the current visibility, so only its start is matched.
  await page.getByRole('button', { name: /^Access/ }).click()
  return screen
}
const choose = (name: string) => page.getByRole('radio', { name }).click()
/**
 * Exact, so that a longer name containing the same text doesn't match.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

// The online state is shared by the tests in this file. Without the reset, the offline test would
// affect those after it.
afterEach(() => onlineManager.setOnline(true))

it('makes a project private for its lead, whoever does it and those they add', async () => {
  const updateProject = vi.fn(async () => project('private'))
  await open(project('workspace'), [], { updateProject })
  await choose('Private')
  // The server lists nobody, so the two are the defaults: mira, who is signed in, and priya, the
  // lead.
  await expect.element(page.getByText('2 members')).toBeVisible()
  // The changed visibility makes Escape ask first. Keeping on editing must leave the draft as it
  // was for the steps below.
  await userEvent.keyboard('{Escape}')
  await press('Keep editing')
  // The lead and the signed-in person can't be removed.
  expect(page.getByRole('button', { name: /^Remove/ }).elements()).toEqual([])
  await press('Add member')
  await page.getByRole('option', { name: '王小明' }).click()
  await press('Save')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // The order of the ids doesn't matter here, only that all three are sent.
  expect(updateProject).toHaveBeenCalledWith('apollo', {
    visibility: 'private',
    member_ids: expect.arrayContaining(['mira', 'priya', 'wang']),
  })
})

it('asks before it shows a private project to everybody, and keeps the question when that fails', async () => {
  const updateProject = vi.fn(async () => project('workspace'))
  // Only the first call fails. The second falls back to the function above and succeeds.
  updateProject.mockRejectedValueOnce(new ApiError('Somebody else has just changed this', 409, ''))
  await open(project('private'), ['mira', 'priya'], { updateProject })
  await choose('Whole workspace')
  await press('Save')
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent('Everyone can then read its issues, comments and files.')
  // Save has only opened the question so far.
  expect(updateProject).not.toHaveBeenCalled()
  await question.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(question).toHaveTextContent('Somebody else has just changed this')
  await question.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(question).not.toBeInTheDocument()
  expect(updateProject).toHaveBeenCalledTimes(2)
})

it('doesn’t offer to publish a project that a colleague makes private while the dialog is open', async () => {
  // The same client is used for both renders, so the change arrives as new props in an open
  // dialog.
  const { rerender, client } = await open(project('workspace'), ['mira', 'priya'])
  await expect.element(page.getByRole('radio', { name: 'Whole workspace' })).toBeChecked()
  await rerender(
    <InWindow client={client}>
      <ProjectAccessControl project={project('private')} />
    </InWindow>,
  )
  await expect.element(page.getByRole('radio', { name: 'Private' })).toBeChecked()
  // "Done" instead of "Save" shows that the untouched draft followed the project and doesn't count
  // as an edit.
  await expect.element(page.getByRole('button', { name: 'Done' })).toBeVisible()
})

it('sends nothing without a network', async () => {
  const removeProjectMember = vi.fn(async () => {})
  await open(project('private'), ['priya', 'wang'], { removeProjectMember })
  await expect.element(page.getByRole('button', { name: 'Remove 王小明' })).toBeVisible()
  // Goes offline only after the members are visible, since loading them needs the network.
  onlineManager.setOnline(false)
  await press('Remove 王小明')
  await expect.element(page.getByText("You're offline. Reconnect and try again.")).toBeVisible()
  expect(removeProjectMember).not.toHaveBeenCalled()
  // The failed removal leaves priya and wang in the list.
  await expect.element(page.getByText('2 members')).toBeVisible()
})

it('only shows the members to somebody who doesn’t manage them', async () => {
  // Here wang can see the project but is neither its lead nor its manager.
  await open(project('private'), ['priya', 'wang'], {}, 'wang')
  await expect.element(page.getByText('Manages access')).toBeVisible()
  await expect.element(page.getByRole('radio', { name: 'Whole workspace' })).toBeDisabled()
  // This check doesn't wait, so it comes after the awaited ones, when the members have loaded.
  expect(page.getByRole('button', { name: /^(Remove|Add)/ }).elements()).toEqual([])
})
