/*
 * Runs the project page in a real browser against a fake server whose single calls each test can
 * replace. Most tests follow the text of the description: typed, saved, refused, in conflict with
 * another version, or left over after the project is gone. The others cover load failures, guests,
 * the remembered tab, saved views and the activity feed. The stores for unsaved texts, for the
 * active view and for the last tab outlive a single page, so some tests end by putting them back.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { unsavedTextsOf, useUnsavedTextStore } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { issueViewContainerKey, useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { InWindow, makeMember } from '../../actors/actors.test-support.tsx'
import { crew, show, type Workspace } from '../../issues/pickers/pickers.test-support.tsx'
import { ProjectActivityFeed } from './project-activity-feed.tsx'
import { ProjectDetailPage } from './project-detail-page.tsx'

/**
 * Has no `archived_at` and no `issue_count`, so the page shows no archive notice and the issues
 * tab shows no number.
 */
const apollo: Project = {
  id: 'apollo',
  workspace_id: 'acme',
  title: 'Apollo',
  status: 'in_progress',
  created_at: '2026-01-01',
  description: 'Fly there',
}
const nothing = {
  progress: { completed: 0, scope: 0, started: 0, unstarted: 0, cancelled: 0, percent: 0 },
  history: [],
  forecast: null,
  by_assignee: [],
  by_label: [],
}

/**
 * Mounts the page with a server that answers the calls it makes. `server` is spread last, so a
 * test replaces single answers and keeps the rest. `workspace` can replace the projects, but a
 * `server` inside it would be overwritten by the object built here.
 */
const open = (server: Workspace['server'] = {}, workspace: Workspace = {}) =>
  show(
    <div className="flex h-150">
      <ProjectDetailPage projectId="apollo" />
      <Toaster />
    </div>,
    {
      projects: [apollo],
      ...workspace,
      server: {
        getProject: async () => apollo,
        listPins: async () => [],
        listProjectResources: async () => ({ resources: [], total: 0 }),
        listProjectActivity: async () => ({ entries: [], next_cursor: null }),
        getProjectProgress: async () => nothing,
        ...server,
      },
    },
  )
// Wide enough for the desktop layout. The arrow function returns the promise, so each test waits
// until the size is set.
beforeEach(() => page.viewport(1280, 800))
/**
 * Looks the field up anew at each use. As it belongs to the overview tab, several tests take its
 * absence as the sign that another tab is open.
 */
const description = () => page.getByRole('textbox', { name: 'Description' })

it('tells a project that is gone from one that could not be loaded', async () => {
  const gone = new ApiError('project not found', 404, '')
  // Only the first call fails. The next one falls back to the function that returns the project,
  // so the retry succeeds.
  const getProject = vi.fn(async () => apollo).mockRejectedValueOnce(new ApiError('The server is busy', 500, ''))
  const { unmount } = await open({ getProject })
  await expect.element(page.getByText('Could not load the project')).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('textbox', { name: 'Description' })).toHaveTextContent('Fly there')
  // The first page has to go before the second one opens, or queries could match elements of both.
  await unmount()

  await open({ getProject: () => Promise.reject(gone) })
  await expect.element(page.getByText('Project not found')).toBeVisible()
  await expect.element(page.getByRole('link', { name: 'All projects' })).toBeVisible()
})

it('lets guests read everything and change nothing', async () => {
  await open({}, { userId: 'visitor', members: [...crew.members, makeMember('visitor', { role: 'guest' })] })
  await expect.element(page.getByText('Guests can read this project. Members can change it.')).toBeVisible()
  await expect.element(page.getByText('Fly there')).toBeVisible()
  // `elements()` does not wait, so an empty result means something only because the lines above
  // have already waited for the page to appear.
  expect(page.getByRole('textbox').elements()).toEqual([])
  expect(page.getByRole('button', { name: 'Change icon' }).elements()).toEqual([])
  await page.getByRole('button', { name: 'Apollo: Project actions' }).click()
  await expect.element(page.getByRole('menuitem', { name: 'Copy link' })).toBeVisible()
  // Copying a link changes nothing, so it stays in the menu. Its appearance above proves that the
  // menu is open before the absence of the other items is checked.
  expect(page.getByRole('menuitem', { name: /rename|folder|archive|delete/i }).elements()).toEqual([])
})

it('saves what was written last when the page is left', async () => {
  const updateProject = vi.fn(async (_id: string, change: object) => ({ ...apollo, ...change }))
  const { unmount } = await open({ updateProject })
  await description().click()
  // `{End}` puts the caret behind the existing text, so `Fly there` becomes `Fly there and back`.
  await userEvent.keyboard('{End} and back')
  // Follows the typing at once, so the text has to be saved as part of leaving the page.
  await unmount()
  // Comparing the whole list of calls also proves that there was a single save and that it carried
  // the description alone. The wait is needed because the request may start after the unmount.
  await vi.waitFor(() => expect(updateProject.mock.calls).toEqual([['apollo', { description: 'Fly there and back' }]]))
})

it('keeps a description that the server refuses, also when the page is opened again', async () => {
  const updateProject = vi.fn(async (_id: string, change: object) => ({ ...apollo, ...change }))
  // Replaces the function above for all calls, so a repeated save is refused as well.
  updateProject.mockRejectedValue(new ApiError('Too long', 422, ''))
  const { client, rerender } = await open({ updateProject })
  await description().click()
  await userEvent.keyboard('{End} and back')
  await expect.element(page.getByText('Not saved yet. Your text is kept.')).toBeVisible()
  // Takes the page away but keeps the same query client, as moving to another page within the app
  // would.
  await rerender(<InWindow client={client}>Elsewhere</InWindow>)
  await expect.element(page.getByText('Elsewhere')).toBeVisible()

  await rerender(
    <InWindow client={client}>
      <ProjectDetailPage projectId="apollo" />
    </InWindow>,
  )
  await expect.element(description()).toHaveTextContent('Fly there and back')
  await page.getByRole('button', { name: 'Discard mine' }).click()
  // A plain string would also match as a part of `Fly there and back`. The anchors make sure that
  // the added words are gone.
  await expect.element(description()).toHaveTextContent(/^Fly there$/)
})

it('never overwrites a description that a colleague has saved during an outage', async () => {
  const getProject = vi.fn(async () => apollo)
  const updateProject = vi.fn(async (_id: string, change: object) => ({ ...apollo, ...change }))
  await open({ getProject, updateProject })
  await description().click()
  // No event arrives, so the cached project keeps the old description.
  getProject.mockResolvedValue({ ...apollo, description: 'Stay here' })
  // The typed text builds on `Fly there`, while the server already holds `Stay here`. The page has
  // to notice the difference by reading the project again before it saves.
  await userEvent.keyboard('{End} and back')
  await expect.element(page.getByRole('textbox', { name: 'Saved version' })).toHaveValue('Stay here')
  await page.getByRole('button', { name: 'Discard mine' }).click()
  await expect.element(description()).toHaveTextContent(/^Stay here$/)
  // No save was sent at all, so the colleague's text was never at risk, not even for a moment
  // before the conflict was shown.
  expect(updateProject).not.toHaveBeenCalled()
})

it('goes on with a description whose save arrived although the response was lost', async () => {
  // `held` is what the server has stored, and `isAway` makes reading it fail.
  let held = apollo
  let isAway = false
  const gone = new ApiError('The server is busy', 503, '')
  const getProject = async () => (isAway ? Promise.reject(gone) : held)
  const updateProject = vi.fn(async (_id: string, change: object) => {
    await new Promise((resolve) => setTimeout(resolve, 50)) // the page shows the change before the response arrives
    return (held = { ...held, ...change })
  })
  // The first save is stored and then reported as failed. Reads fail from then on too, so the page
  // cannot find out yet that its text has arrived.
  updateProject.mockImplementationOnce(async (_id, change) => {
    held = { ...held, ...change }
    isAway = true
    throw gone
  })
  await open({ getProject, updateProject })
  await description().click()
  await userEvent.keyboard('{End} and back')
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect.element(retry).toBeVisible()
  isAway = false
  // Clicked by script, so that the text keeps the focus, as it does when a retry starts by itself.
  retry.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
  // The failed save and its retry make two calls. Waiting for the second one puts the next
  // keystrokes after the start of the retry, whose response takes 50 ms.
  await expect.poll(() => updateProject.mock.calls).toHaveLength(2)
  await userEvent.keyboard(' again')
  // Both additions have to arrive: ` and back` from the save whose response was lost, and ` again`
  // typed after the retry began.
  await expect.poll(() => held.description).toBe('Fly there and back again')
  // The page must not take its own earlier save for somebody else's change, which would leave the
  // choice between two versions on screen.
  await expect.element(page.getByRole('button', { name: 'Discard mine' })).not.toBeInTheDocument()
})

it('shows the description that was being written when somebody deleted the project', async () => {
  const getProject = vi.fn(async () => apollo)
  const gone = new ApiError('project not found', 404, '')
  // Saving fails with the same 404, so the typed text remains unsaved.
  const { client } = await open({ getProject, updateProject: () => Promise.reject(gone) })
  await description().click()
  await userEvent.keyboard('{End} and back')
  // Changed only now, because the page must first load the project and accept some typing.
  getProject.mockRejectedValue(gone)
  // Makes the page fetch again. The cached project is still there, but the 404 takes precedence
  // and the failure notice lists the text left behind.
  await client.invalidateQueries()
  await expect.element(page.getByText('Project not found')).toBeVisible()
  await expect.element(page.getByRole('textbox', { name: 'Your unsaved text' })).toHaveValue('Fly there and back')
  await page.getByRole('button', { name: 'Discard this text' }).click()
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
})

it('saves the newest text that closed windows have left, and offers the others', async () => {
  // The store accepts unsaved texts only for the current workspace, so the workspace must be set first.
  setCurrentWorkspace('acme', 'acme')
  // Lets microtasks that are already queued run before the store is used.
  await Promise.resolve()
  const { keep } = useUnsavedTextStore.getState()
  // Two texts for the same description, told apart by the last part of the key. Both start from
  // the saved `Fly there`, and this one is a millisecond older, so the other counts as the newest.
  keep('description:apollo:1', { text: 'Fly there twice', base: 'Fly there', keptAt: Date.now() - 1 })
  keep('description:apollo:2', { text: 'Fly there and back', base: 'Fly there', keptAt: Date.now() })
  let project = apollo
  const updateProject = vi.fn(async (_id: string, change: object) => (project = { ...project, ...change }))
  await open({ updateProject, getProject: async () => project })
  await expect.element(description()).toHaveTextContent('Fly there and back')
  // Only the newest text is sent. The older one must not be saved on its own, and is offered below
  // instead.
  expect(updateProject.mock.calls).toEqual([['apollo', { description: 'Fly there and back' }]])
  await page.getByRole('button', { name: 'Your unsaved text' }).click()
  await expect.element(page.getByRole('textbox', { name: 'Your unsaved text' })).toHaveValue('Fly there twice')
  await page.getByRole('button', { name: 'Discard this text' }).click()
  // The saved text and the discarded one have both left the store.
  expect(unsavedTextsOf('description', 'apollo')).toEqual([])
})

it('opens the next project with the last tab in use, except for its activity', async () => {
  // An exact match works because the project has no issue count. A count is part of the button's
  // text and would change its name.
  const tab = (name: string) => page.getByRole('button', { name, exact: true })
  const first = await open()
  await tab('Activity').click()
  await expect.element(description()).not.toBeInTheDocument()
  await first.unmount()

  // The activity tab was open last but is not carried over, so this page starts with the overview.
  const second = await open()
  await expect.element(description()).toBeVisible()
  await tab('Issues').click()
  await expect.element(description()).not.toBeInTheDocument()
  await second.unmount()

  await open()
  await expect.element(tab('Issues')).toBeVisible()
  expect(description().elements()).toEqual([])
  // The last tab is remembered beyond this page, so it is put back. The next test expects to start
  // with the overview.
  await tab('Overview').click()
})

it('shows the issues whenever a saved view is opened, even if it is open already', async () => {
  const { setActive } = useActiveIssueViewStore.getState()
  const container = issueViewContainerKey('acme', { scope_type: 'project', scope_id: 'apollo' })
  // The list of saved views never finishes loading, so switching the tab cannot depend on it.
  await open({ listIssueViews: () => new Promise(() => {}) })
  await expect.element(description()).toBeVisible()
  setActive(container, 'v1')
  await expect.element(description()).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Overview', exact: true }).click()
  await expect.element(description()).toBeVisible()
  // Sets the value that the store already holds. The tab has to change anyway, so a comparison of
  // the old and new id would not be enough.
  setActive(container, 'v1')
  await expect.element(description()).not.toBeInTheDocument()
  // The store outlives the page, so the view is closed again for later tests.
  setActive(container, null)
})

it('says that activity could not be loaded, and loads it again', async () => {
  const listProjectActivity = vi.fn(async () => ({ entries: [], next_cursor: null }))
  // Fails once, so the first load shows the error and the retry gets the empty list.
  listProjectActivity.mockRejectedValueOnce(new ApiError('The server is busy', 500, ''))
  await show(<ProjectActivityFeed projectId="apollo" />, { server: { listProjectActivity } })
  await expect.element(page.getByText('Could not load the activity.')).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('No activity yet')).toBeVisible()
})
