/*
 * Drives the dialog for a new project in a real browser page, with server functions that each test
 * supplies. Most tests fill in the form through its accessible names, submit it and check what
 * `createProject` received. Others hold back or reject the server's answer to look at the time
 * between submitting and closing. The draft store is shared by the tests and outlives a mounted
 * dialog, so it is cleared before each test, and two tests use it to check what remains after
 * unmounting.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useProjectDraftStore } from '@quorvel/core/drafts/project-draft-store.ts'
import { defaultStorage, workspaceKey } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { went } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import CreateProjectModal from '../dialogs/create-project.tsx'

const onClose = vi.fn()
beforeEach(async () => {
  vi.clearAllMocks()
  await page.viewport(1280, 900)
  // Without this, a title left by one test would already be in the name field of the next, because
  // the form starts from the draft.
  useProjectDraftStore.getState().clearDraft()
})
/**
 * Entries in `server` replace the empty project list if they have the same name, because they are
 * spread last. The `open` prop stays true here, so a call of `onClose` is recorded but doesn't
 * remove the dialog.
 */
const open = (server = {}) =>
  show(
    <>
      <CreateProjectModal open onClose={onClose} onOpenChangeComplete={() => {}} data={{}} />
      <Toaster />
    </>,
    { server: { listProjects: async () => ({ projects: [], total: 0 }), ...server } },
  )
const submit = () => page.getByRole('button', { name: 'Create project' })
const name = () => page.getByRole('textbox', { name: 'Project name' })

it('creates a project with its code, and keeps everything when that fails', async () => {
  const createProject = vi.fn(async (data: object) => ({ id: 'new', ...data }))
  // Rejects the first call only. The second call falls through to the implementation above, so the
  // same form can fail and then succeed.
  createProject.mockRejectedValueOnce(new ApiError('This name is taken', 409, ''))
  await open({ createProject })
  // The title is still empty, which is enough to block submitting.
  await expect.element(submit()).toBeDisabled()
  await name().fill('Apollo')
  await page.getByRole('button', { name: 'Planned' }).click()
  await page.getByRole('menuitem', { name: 'In progress' }).click()
  await page.getByRole('button', { name: 'Add repository' }).click()
  await page.getByRole('textbox', { name: 'Search or paste an address' }).fill('https://github.com/a/b/tree/next')
  await page.getByRole('button', { name: 'Add a/b' }).click()
  await submit().click()
  await expect.element(page.getByText('This name is taken')).toBeVisible()
  expect(onClose).not.toHaveBeenCalled()
  // Nothing is entered again before this second attempt, so the request below also proves that the
  // failure kept the title, status and repository.
  await submit().click()
  // The last part of the path is the id `new` that the mocked server returned.
  await vi.waitFor(() => expect(went).toHaveBeenCalledWith('push', '/acme/projects/new'))
  expect(createProject).toHaveBeenLastCalledWith(
    expect.objectContaining({
      title: 'Apollo',
      status: 'in_progress',
      resources: [{ resource_type: 'github_repo', resource_ref: { url: 'https://github.com/a/b', ref: 'next' } }],
    }),
  )
  // The draft is cleared after success, so the next dialog starts empty.
  expect(useProjectDraftStore.getState().draft.title).toBe('')
})

// Escape gives the focus back to the button that opened the dialog. After a creation the form
// navigates to the new project, and the focus is expected on the body instead of the opener.
it.each([
  { end: '{Control>}{Enter}{/Control}', by: 'creating the project', focus: 'BODY' },
  { end: '{Escape}', by: 'Escape', focus: 'BUTTON' },
])('leaves the focus on the $focus after $by', async ({ end, focus }) => {
  // Holds the open state itself, so that the dialog really closes and there is an opener that
  // could get the focus back.
  function Opener() {
    const [isOpen, setOpen] = useState(false)
    return (
      <>
        <button type="button" onClick={() => setOpen(true)}>
          Open
        </button>
        <CreateProjectModal open={isOpen} onClose={() => setOpen(false)} onOpenChangeComplete={() => {}} data={{}} />
      </>
    )
  }
  const createProject = async (data: object) => ({ id: 'new', ...data })
  await show(<Opener />, { server: { listProjects: async () => ({ projects: [], total: 0 }), createProject } })
  await page.getByRole('button', { name: 'Open' }).click()
  await name().click()
  await userEvent.keyboard(`Apollo${end}`)
  await expect.element(name()).not.toBeInTheDocument()
  expect(document.activeElement?.tagName).toBe(focus)
})

it('shows a private project to a lead who was chosen last', async () => {
  const createProject = vi.fn(async (data: object) => ({ id: 'new', ...data }))
  await open({ createProject })
  await name().fill('Apollo')
  await page.getByRole('button', { name: /^Access/ }).click()
  await page.getByRole('radio', { name: 'Private' }).click()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Lead' }).click()
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await submit().click()
  await vi.waitFor(() => expect(createProject).toHaveBeenCalled())
  // The lead was picked after the access was set, so `priya` is added to the members on submit.
  // `mira` is in the list without being picked in this test.
  expect(createProject).toHaveBeenCalledWith(
    expect.objectContaining({ visibility: 'private', lead_id: 'priya', member_ids: ['mira', 'priya'] }),
  )
})

it.each(['Project name', 'What is it for? Agents read this too.'])(
  'creates the project on the submit shortcut in the field “%s”',
  async (field) => {
    // The count matters as well as the title: one press of the shortcut must not submit twice,
    // whichever field handles it.
    const createProject = vi.fn(async (data: object) => ({ id: 'new', ...data }))
    await open({ createProject })
    await name().click()
    await userEvent.keyboard('Apollo')
    await page.getByRole('textbox', { name: field }).click()
    await userEvent.keyboard('{Control>}{Enter}{/Control}')
    await vi.waitFor(() => expect(createProject).toHaveBeenCalledOnce())
    expect(createProject).toHaveBeenCalledWith(expect.objectContaining({ title: 'Apollo' }))
  },
)

it.each(['Project name', 'What is it for? Agents read this too.'])(
  'ignores keys in the field “%s” while the project is being created, and continues there if that fails',
  async (label) => {
    // Stays pending until the test rejects it, which keeps the form in its submitting state for as
    // long as the keys below need.
    const answer = Promise.withResolvers<never>()
    const createProject = vi.fn(() => answer.promise)
    await open({ createProject })
    await name().click()
    await userEvent.keyboard('Apollo')
    const field = page.getByRole('textbox', { name: label })
    await field.click()
    // The shortcut follows the typing at once, so the form is submitted while the last letters may
    // not have been reported by the editor yet.
    await userEvent.keyboard('{End}Eleven{Control>}{Enter}{/Control}')
    // The button may already have its other name at this point, so either one is accepted.
    await expect.element(submit().or(page.getByRole('button', { name: 'Creating' }))).toHaveAttribute('data-loading')
    // Remember the text as it was submitted. The keys that follow try to type, delete, break the
    // line, submit again and close, and none of them may have an effect.
    const sent = field.element().textContent
    await userEvent.keyboard('late{Backspace}{Enter}{Control>}{Enter}{/Control}{Escape}')
    answer.reject(new ApiError('This name is taken', 409, ''))
    await expect.element(page.getByText('This name is taken')).toBeVisible()
    // Typed without clicking first. The exclamation mark arrives at the end of the text only if
    // the field has kept both the focus and the caret.
    await userEvent.keyboard('!')
    await expect.element(field).toHaveTextContent(`${sent}!`)
    expect(createProject).toHaveBeenCalledOnce()
    expect(onClose).not.toHaveBeenCalled()
  },
)

it('asks about an address that was typed, but not added, and creates nothing before', async () => {
  const createProject = vi.fn(async (data: object) => ({ id: 'new', ...data }))
  await open({ createProject })
  await name().click()
  await userEvent.keyboard('Apollo')
  await page.getByRole('button', { name: 'Add repository' }).click()
  await page.getByRole('textbox', { name: 'Search or paste an address' }).click()
  await userEvent.keyboard('https://github.com/a/b/tree/next')
  // The address is still just text in the search box, so this click must open a question instead
  // of sending a request.
  await submit().click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Keep editing' }).click()
  expect(createProject).not.toHaveBeenCalled()
  // The typed address must have survived the question, because this button is offered for it
  // without typing again.
  await page.getByRole('button', { name: 'Add a/b' }).click()
  await submit().click()
  await vi.waitFor(() => expect(createProject).toHaveBeenCalled())
  const resources = [{ resource_type: 'github_repo', resource_ref: { url: 'https://github.com/a/b', ref: 'next' } }]
  expect(createProject).toHaveBeenCalledWith(expect.objectContaining({ resources }))
})

it('refuses a commit in place of a branch', async () => {
  await open()
  await name().fill('Apollo')
  await page.getByRole('button', { name: 'Add repository' }).click()
  await page.getByRole('textbox', { name: 'Search or paste an address' }).fill('https://github.com/a/b')
  await page.getByRole('button', { name: 'Add a/b' }).click()
  // Checked before the branch is edited, so that the disabled button at the end can only come from
  // the branch.
  await expect.element(submit()).toBeEnabled()
  // Wait until the popup for the repository's address has closed, because it contains a branch field, too.
  await expect.element(page.getByRole('textbox', { name: 'Search or paste an address' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Branch of a/b' }).click()
  // Forty hexadecimal digits have the form of a full Git commit hash.
  await page.getByRole('textbox', { name: 'Branch' }).fill('a'.repeat(40))
  // Closing the popup is what hands the typed branch to the form. Until then the form still has
  // the old value.
  await userEvent.keyboard('{Escape}')
  await expect.element(submit()).toBeDisabled()
})

it('deletes the draft of a created project only in its workspace, although the window has switched', async () => {
  // Resolved by hand further down, so that the dialog can be unmounted and the workspace switched
  // while the request is under way.
  const created = Promise.withResolvers<object>()
  const { unmount } = await open({ createProject: () => created.promise })
  await name().fill('Apollo')
  await submit().click()
  await unmount()
  // Reads the stored draft of `acme` directly, because the store shows the draft of the current
  // workspace, which is about to change.
  const stored = () => defaultStorage.getItem(workspaceKey('quorvel_project_draft', 'acme'))
  setCurrentWorkspace('other', 'other')
  // Wait until the draft has been written. Otherwise its absence later would not prove that it was
  // deleted.
  await expect.poll(stored).toContain('Apollo')
  // A draft in the other workspace, which must survive when the first project's creation finishes.
  useProjectDraftStore.getState().setDraft({ title: 'Gemini' })
  created.resolve({ id: 'new', title: 'Apollo' })
  await expect.poll(stored).not.toContain('Apollo')
  expect(useProjectDraftStore.getState().draft.title).toBe('Gemini')
  // Back in the first workspace, the store must not bring the deleted title back either.
  setCurrentWorkspace('acme', 'acme')
  await expect.poll(() => useProjectDraftStore.getState().draft.title).toBe('')
})

it('still has what was entered when it is opened again', async () => {
  const { unmount } = await open()
  await name().fill('Apollo')
  await page.getByRole('textbox', { name: 'What is it for? Agents read this too.' }).fill('Fly there')
  await page.getByRole('button', { name: 'Add repository' }).click()
  await page.getByRole('textbox', { name: 'Search or paste an address' }).fill('https://github.com/a/b/tree/next')
  await page.getByRole('button', { name: 'Add a/b' }).click()
  // Unmounting discards the component's state, so whatever the second dialog shows must come from
  // the draft.
  await unmount()
  await open()
  await expect.element(name()).toHaveTextContent('Apollo')
  await expect.element(page.getByRole('button', { name: 'Branch of a/b' })).toHaveTextContent('next')
  await expect.element(page.getByText('Fly there')).toBeVisible()
})
