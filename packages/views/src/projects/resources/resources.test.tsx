/*
 * Tests the resources section in a real browser page against server functions that each test
 * supplies. `open` renders the section together with a toaster, and the tests then work through
 * accessible roles and names, as a user would. They cover which addresses become links, what is
 * copied, changes to the branch and the mode, and the splitting of pasted or typed addresses.
 * Refusals by the server are `ApiError`s whose message has to appear in the popover.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import type { ProjectResource, ProjectResourceRef } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ProjectResourcesSection } from './project-resources-section.tsx'

/**
 * The project id matches the one that `open` renders, and is therefore the first argument that the
 * tests expect in server calls.
 */
const resource = (id: string, resource_ref: ProjectResourceRef, resource_type = 'github_repo'): ProjectResource => ({
  id,
  workspace_id: 'acme',
  project_id: 'apollo',
  resource_type,
  resource_ref,
})
const app = resource('app', { url: 'https://github.com/acme/app', ref: 'main' })
const folder = resource(
  'folder',
  { local_path: '/home/mira/app', daemon_id: 'other', execution_mode: 'in_place' },
  'local_directory',
)

/**
 * `server` is spread last, so a test can replace even the default list. The result of `show` is
 * returned for tests that need the query client.
 */
const open = (resources: ProjectResource[], server = {}) =>
  show(
    <>
      <ProjectResourcesSection projectId="apollo" />
      <Toaster />
    </>,
    { server: { listProjectResources: async () => ({ resources, total: resources.length }), ...server } },
  )

it('links only to repositories that a browser can open', async () => {
  // An SSH address, and a script made to resemble a web address: JavaScript reads `//github.com/`
  // as a comment, which the encoded line break `%0a` ends. Neither may become a link.
  const addresses = ['git@github.com:acme/tools.git', 'javascript://github.com/%0aalert(1)']
  await open([app, ...addresses.map((url) => resource(url, { url }))])
  await expect.element(page.getByRole('link', { name: 'acme/app' })).toHaveAttribute('rel', 'noopener noreferrer')
  await expect.element(page.getByText('acme/tools')).toBeVisible()
  // Three rows but one link. The text checked above shows that the SSH row is there and merely
  // isn't linked.
  expect(page.getByRole('link').elements()).toHaveLength(1)
})

// Each pair is the saved address and the expected clipboard text. The SSH address stays as it is;
// the semicolon turns into its percent code.
it.each([
  ['git@github.com:acme/tools.git', 'git@github.com:acme/tools.git'],
  ['https://github.com/acme/tools;curl', 'https://github.com/acme/tools%3Bcurl'],
])('copies %s without what a terminal would run', async (url, copied) => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await open([resource('tools', { url })])
  await page.getByRole('button', { name: /^More actions for/ }).click()
  await page.getByRole('menuitem', { name: 'Copy address' }).click()
  expect(writeText).toHaveBeenCalledWith(copied)
  writeText.mockRestore()
})

it('changes a branch only where it has changed, and says why the server refuses one', async () => {
  const updateProjectResource = vi.fn(async () => ({ ...app, resource_ref: { url: app.resource_ref.url! } }))
  // Applies to the first call only, and later ones succeed. That first call is the attempt to
  // clear the branch, since saving the unchanged `main` before it sends nothing.
  updateProjectResource.mockRejectedValueOnce(new ApiError('No such branch', 422, ''))
  await open([app], { updateProjectResource })
  const chip = page.getByRole('button', { name: 'main' })
  const save = page.getByRole('button', { name: 'Save' })
  await chip.click()
  await save.click()
  // Waits for the popover to close before checking that nothing was sent; checked straight after
  // the click, that could pass too early.
  await expect.element(save).not.toBeInTheDocument()
  expect(updateProjectResource).not.toHaveBeenCalled()

  await chip.click()
  // A space is trimmed to nothing, which means going back to the default branch.
  await page.getByRole('textbox', { name: 'Branch' }).fill(' ')
  await save.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('No such branch')
  // The popover is still open with the same draft, so saving again is enough to retry.
  await save.click()
  await expect.element(page.getByText('Agents use the default branch now')).toBeVisible()
  expect(updateProjectResource).toHaveBeenLastCalledWith('apollo', 'app', {
    resource_ref: { url: 'https://github.com/acme/app' },
  })
})

it('leaves the branch that a colleague has chosen while the field was open', async () => {
  let saved = app
  const updateProjectResource = vi.fn()
  // Reads `saved` at each call, so that the refetch below returns the colleague's branch. It also
  // replaces the empty list given to `open`.
  const listProjectResources = async () => ({ resources: [saved], total: 1 })
  const { client } = await open([], { listProjectResources, updateProjectResource })
  await page.getByRole('button', { name: 'main' }).click()
  saved = { ...app, resource_ref: { ...app.resource_ref, ref: 'next' } }
  await client.refetchQueries()
  // The new name on the chip proves that the refetch has arrived. A draft still holding `main`
  // would now be sent as a change and undo the colleague's choice.
  await expect.element(page.getByRole('button', { name: 'next' })).toBeVisible()
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  await expect.element(save).not.toBeInTheDocument()
  expect(updateProjectResource).not.toHaveBeenCalled()
})

it('leaves a folder’s way of working as it was when the server refuses another', async () => {
  // Set before rendering, so that the server counts as supporting separate copies and that option
  // can be chosen.
  configStore.setState({ localWorktreeSupported: true })
  await open([folder], {
    updateProjectResource: () => Promise.reject(new ApiError('This machine’s app is too old', 422, '')),
  })
  await page.getByRole('button', { name: 'In this folder' }).click()
  await page.getByRole('radio', { name: 'Work in a separate copy' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('This machine’s app is too old')
  await expect.element(page.getByRole('radio', { name: 'Work in this folder' })).toBeChecked()
})

it('takes the branch out of a pasted address, and offers nothing that is there already', async () => {
  // Answers with the data it was sent, under a new id, as if the resource had been created.
  const createProjectResource = vi.fn(async (_id: string, data: object) => ({ ...app, id: 'new', ...data }))
  await open([app], { createProjectResource })
  // `exact` is needed because names match by substring otherwise, and other buttons can begin with
  // the same word.
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Repository…' }).click()
  // `fill` enters the whole address in one step, like pasting. Everything after `/tree/` is the
  // branch, including its slash.
  await page.getByRole('textbox').fill('https://github.com/acme/site/tree/release/5')
  await expect.element(page.getByRole('textbox', { name: 'Branch' })).toHaveValue('release/5')
  await page.getByRole('button', { name: 'Add acme/site' }).click()
  await expect.element(page.getByText('Repository added')).toBeVisible()
  expect(createProjectResource).toHaveBeenCalledWith('apollo', {
    resource_type: 'github_repo',
    resource_ref: { url: 'https://github.com/acme/site', ref: 'release/5' },
  })
})

it('takes the branch out of an address that is typed by hand once the field is left', async () => {
  const createProjectResource = vi.fn(async (_id: string, data: object) => ({ ...app, id: 'new', ...data }))
  await open([app], { createProjectResource })
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Repository…' }).click()
  const address = page.getByRole('textbox', { name: 'Search or paste an address' })
  await address.click()
  // Typed key by key, the address passes through `/tree/m`, which already looks complete. It must
  // therefore stay whole until Tab leaves the field.
  await userEvent.keyboard('https://github.com/acme/site/tree/main')
  await expect.element(address).toHaveValue('https://github.com/acme/site/tree/main')
  await userEvent.keyboard('{Tab}')
  await expect.element(address).toHaveValue('https://github.com/acme/site')
  await expect.element(page.getByRole('textbox', { name: 'Branch' })).toHaveValue('main')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Repository added')).toBeVisible()
  expect(createProjectResource).toHaveBeenCalledWith('apollo', {
    resource_type: 'github_repo',
    resource_ref: { url: 'https://github.com/acme/site', ref: 'main' },
  })
})
