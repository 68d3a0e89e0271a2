/*
 * Tests the project menu and the delete dialog in a real browser, against a fake server. The menu
 * tests compare the entries offered to people with different rights. The deletion tests check what
 * happens if a request can't be sent or is refused. Toasts are part of the page in both, since
 * errors are reported there.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { onlineManager } from '@tanstack/react-query'
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { makeMember } from '../../actors/actors.test-support.tsx'
import { show, type Workspace } from '../../issues/pickers/pickers.test-support.tsx'
import { DeleteProjectsDialog } from './delete-projects-dialog.tsx'
import { ProjectMenu } from './project-menu.tsx'

/**
 * Projects belong to "priya" unless a test says otherwise, which is what makes her the creator
 * below. The title equals the id.
 */
const project = (id: string, more: Partial<Project> = {}) =>
  ({ id, title: id, creator_type: 'member', creator_id: 'priya', ...more }) as Project
const item = (name: string) => page.getByRole('menuitem', { name })
/**
 * Looks inside the dialog only, so that buttons elsewhere on the page can't match.
 */
const button = (name: string) => page.getByRole('dialog').getByRole('button', { name })

/**
 * The project with the id "pinned" is pinned by default. `server` is spread last, so a test can
 * replace that answer as well as add others.
 */
const openMenu = async (shown: Project, { server, ...workspace }: Workspace = {}) => {
  await show(
    <>
      <ProjectMenu project={shown} />
      <Toaster />
    </>,
    {
      ...workspace,
      server: { listPins: async () => [{ id: 'p', item_type: 'project', item_id: 'pinned' }], ...server },
    },
  )
  await page.getByRole('button', { name: 'Project actions' }).click()
}

// The online state is global to the page. Without the reset, a test that goes offline would affect
// the ones after it.
afterEach(() => onlineManager.setOnline(true))

// The cases vary the person, the pin and the archived state together. Another member gets no entry
// for deleting, and an archived project offers "Restore" in place of "Archive".
it.each([
  {
    who: 'an admin',
    userId: 'mira',
    shown: project('pinned'),
    items: ['Unpin from sidebar', 'Archive', 'Delete project…'],
  },
  {
    who: 'its creator',
    userId: 'priya',
    shown: project('other'),
    items: ['Pin to sidebar', 'Archive', 'Delete project…'],
  },
  {
    who: 'another member',
    userId: 'wang',
    shown: project('old', { archived_at: '2026-01-01' }),
    items: ['Pin to sidebar', 'Restore'],
  },
])('offers $who what they may do', async ({ userId, shown, items }) => {
  await openMenu(shown, { userId })
  await expect.element(item(items[0]!)).toBeVisible()
  // Picks the entries that depend on the person or the project. The space after "pin" matches both
  // "Pin to sidebar" and "Unpin from sidebar"; entries such as the one for copying a link are left
  // out of the comparison.
  const varying = /pin |archive|restore|delete/i
  const names = page
    .getByRole('menuitem')
    .elements()
    .map(({ textContent }) => textContent)
  expect(names.filter((name) => varying.test(name))).toEqual(items)
})

it('offers guests nothing that changes the project', async () => {
  await openMenu(project('other'), { userId: 'gwen', members: [makeMember('gwen', { role: 'guest' })] })
  // Waits until the menu is there. Without this, the check for missing entries would also pass on
  // a menu that hasn't opened yet.
  await expect.element(item('Open in new tab')).toBeVisible()
  expect(page.getByRole('menuitem', { name: /rename|move|archive|delete/i }).elements()).toEqual([])
})

it('deletes nothing offline, and says so at once', async () => {
  const deleteProject = vi.fn()
  await openMenu(project('other'), { server: { deleteProject } })
  await item('Delete project…').click()
  await expect.element(button('Cancel')).toHaveFocus()
  // Goes offline only after the dialog is open, so that the menu can load its data first.
  onlineManager.setOnline(false)
  await button('Delete').click()
  await expect.element(page.getByText(/You are offline/)).toBeVisible()
  // The button must be usable again after the error, so that the person can retry once online.
  await expect.element(button('Delete')).toBeEnabled()
  expect(deleteProject).not.toHaveBeenCalled()
})

it('stops at the first project that can’t be deleted, and stays open', async () => {
  const deleteProject = vi.fn(async (id: string) => {
    // Only the second of three projects is refused, which leaves one before it and one after it to
    // check.
    if (id === 'two') throw new ApiError('Two is in use', 409, '')
  })
  const [onOpenChange, onDeleted] = [vi.fn(), vi.fn()]
  const rows = ['one', 'two', 'three'].map((id) => project(id))
  await show(
    <>
      <DeleteProjectsDialog open {...{ rows, onOpenChange, onDeleted }} />
      <Toaster />
    </>,
    { server: { deleteProject } },
  )
  await button('Delete').click()
  await expect.element(page.getByText('Two is in use')).toBeVisible()
  // "three" is never requested, because the dialog deletes in order and stops at the first error.
  expect(deleteProject.mock.calls).toEqual([['one'], ['two']])
  // Neither callback may run after a partial deletion: the first would close the dialog, the
  // second would report success.
  expect([onOpenChange.mock.calls.length, onDeleted.mock.calls.length]).toEqual([0, 0])
})
