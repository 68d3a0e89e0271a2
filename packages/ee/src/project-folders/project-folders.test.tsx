/*
 * Tests the folder feature in a browser, from the project menu through the dialogs to the requests
 * and the cache. `openProject` renders the menu with a fake server and opens the submenu for
 * folders, and the tests continue from there. They check what the user sees, what was sent, and
 * what the cached folder list holds.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { show } from '@quorvel/views/issues/pickers/pickers.test-support.tsx'
import { ModalRegistry } from '@quorvel/views/modals/modal-registry.tsx'
import { ProjectMenu } from '@quorvel/views/projects/components/project-menu.tsx'
import { registerProjectFoldersExtension } from '@quorvel/views/projects/folders-extension.ts'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { folderKeys, type FolderList } from './folder-data.ts'
import { useFolderDialogStore } from './folder-dialog-store.ts'
import { projectFolders } from './project-folders.ts'

/**
 * The cast allows a project with just an id and a title.
 */
const apollo = { id: 'apollo', title: 'Apollo' } as Project
const road = { id: 'road', name: 'On the road' }
const office = { id: 'office', name: 'In the office' }

// The folder items reach the project menu through this extension, so it has to be registered
// before anything is rendered.
beforeAll(() => registerProjectFoldersExtension(projectFolders))
// The store belongs to the module and outlives a test. A dialog left open would appear in the next
// one.
afterEach(() => useFolderDialogStore.getState().close())

type Answer = (method: string, path: string, body: Record<string, unknown>) => unknown

/** Opens the menu of a project in the folder "On the road". The fake server always returns the same folders. */
async function openProject(answer: Answer = () => undefined, list?: unknown) {
  // `list` has the type unknown so that a test can pass a malformed response.
  const held = list ?? { folders: [road, office], filed: [{ project_id: 'apollo', folder_id: 'road' }] }
  const sent: string[] = []
  // Every GET request gets the folder list, and only writes are recorded. `sent` therefore holds
  // no refetches, and its last entry is the latest write.
  const request = async (path: string, { method = 'GET', body = '{}' } = {}) => {
    if (method === 'GET') return held
    sent.push(`${method} ${path} ${body}`)
    return answer(method, path, JSON.parse(body) as Record<string, unknown>)
  }
  const { client } = await show(
    <>
      <ProjectMenu project={apollo} />
      <ModalRegistry />
      <Toaster />
    </>,
    { server: { request, listPins: async () => [], getIssueViewPreference: async () => ({ prefs: {} }) } },
  )
  // The id must be that of the workspace in which `show` renders, or the cache entry isn't found.
  const folders = () => client.getQueryData<FolderList>(folderKeys.list('acme'))
  await page.getByRole('button', { name: 'Project actions' }).click()
  await page.getByRole('menuitem', { name: 'Move to folder' }).click()
  return { sent, folders }
}
const item = (name: string) => page.getByRole('menuitem', { name, exact: true })

it('moves a project at once, and puts it back with the reason when the server refuses', async () => {
  // The function passed to `new Promise` runs immediately, so `refuse` is already replaced when
  // the test calls it.
  let refuse = () => {}
  const refusal = new Promise((_resolve, reject) => {
    refuse = () => reject(new ApiError('This folder is full.', 409, ''))
  })
  const { sent, folders } = await openProject(() => refusal)
  await item('In the office').click()
  // The server hasn't answered yet, so this state can only come from the early write to the cache.
  await expect.poll(() => folders()?.filed).toEqual([{ project_id: 'apollo', folder_id: 'office' }])
  refuse()
  await expect.element(page.getByText('This folder is full.')).toBeVisible()
  expect(folders()?.filed).toEqual([{ project_id: 'apollo', folder_id: 'road' }])
  expect(sent).toEqual(['POST /api/project-folders/file {"project_id":"apollo","folder_id":"office"}'])
})

it('creates a folder for a project, and keeps the typed name when that fails', async () => {
  // A mock records a call before running it, so the length is 1 during the first call. That one
  // fails, and later ones return a folder.
  const create = vi.fn((name: unknown) => {
    if (create.mock.calls.length === 1) throw new ApiError('Another folder has this name.', 409, '')
    return { id: 'new', name }
  })
  const { sent } = await openProject((_method, path, { name }) => (path.endsWith('/file') ? undefined : create(name)))
  await item('New folder…').click()
  const field = page.getByRole('textbox', { name: 'Folder name' })
  // A name of spaces counts as missing and is stopped in the dialog. The refusal reserved for the
  // first `create` call is still unused afterwards.
  await field.fill('   ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Enter a name for the folder')).toBeVisible()
  await field.fill(' Later ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Another folder has this name.')).toBeVisible()
  // The field keeps the text exactly as typed, with its spaces. Only the name that is sent is
  // trimmed, as the last line of the test shows.
  await expect.element(field).toHaveValue(' Later ')
  await page.getByRole('button', { name: 'Create folder' }).click()
  await expect.element(field).not.toBeInTheDocument()
  // `new` is the id from the create response. Polling is needed because the dialog doesn't wait
  // for the move.
  await expect.poll(() => sent.at(-1)).toBe('POST /api/project-folders/file {"project_id":"apollo","folder_id":"new"}')
  expect(create).toHaveBeenLastCalledWith('Later')
})

it('takes the projects of a deleted folder out of it', async () => {
  const { folders } = await openProject()
  await expect.element(item('Remove from folder')).toBeVisible()
  // Closes the menus, so that they don't cover the dialog.
  await userEvent.keyboard('{Escape}{Escape}')
  useFolderDialogStore.getState().openDialog({ kind: 'delete', folder: road })
  await page.getByRole('button', { name: 'Delete folder' }).click()
  await expect.poll(() => useFolderDialogStore.getState().dialog).toBeNull()
  // `apollo` was filed in `road`, so both the folder and its pair have to disappear.
  expect(folders()).toEqual({ folders: [office], filed: [] })
})

it('reads what it can of a malformed list', async () => {
  // The second folder has no name, which makes the whole `folders` array invalid. The pair is well
  // formed.
  const { folders } = await openProject(undefined, {
    folders: [road, { id: 'nameless' }],
    filed: [{ project_id: 'apollo', folder_id: 'road' }],
  })
  await expect.element(item('New folder…')).toBeVisible()
  // `road` itself is valid but is dropped with the rest of the array.
  expect(page.getByRole('menuitem', { name: 'On the road' }).elements()).toHaveLength(0)
  // The pair still names `road`, but without a matching folder the menu offers nothing to remove
  // the project from.
  expect(item('Remove from folder').elements()).toHaveLength(0)
  expect(folders()?.filed).toHaveLength(1)
})
