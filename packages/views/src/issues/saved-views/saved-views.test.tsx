import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { issueViewSeedDefinition } from '@quorvel/core/issue-views/view-definition.ts'
import {
  issueViewContainerKey,
  MY_VIEW_SCOPE,
  useActiveIssueViewStore,
  WORKSPACE_SCOPE,
} from '@quorvel/core/paths/active-issue-view.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useEffect } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { show } from '../pickers/pickers.test-support.tsx'
import { useIssueViewRenameStore } from './issue-view-requests.ts'
import { type IssueViewActions, useIssueViewActions } from './use-issue-view-actions.ts'
import { ViewNameInput } from './view-name-input.tsx'
import { ViewSwitcherItems } from './view-switcher-items.tsx'

const view: IssueView = {
  id: 'v1',
  name: 'Storm damage',
  scope_type: 'workspace',
  scope_id: null,
  scope_variant: null,
  visibility: 'workspace',
  owner_id: 'mira',
  definition_version: 1,
  query: {},
  display: {},
  revision: 4,
}
const updateIssueView = vi.fn<(id: string, change: object) => Promise<IssueView>>()
const deleteIssueView = vi.fn<(id: string) => Promise<void>>()
const createIssueView = vi.fn<() => Promise<IssueView | undefined>>(async () => undefined)
const putIssueViewPreference = vi.fn<(data: object, slug: string) => Promise<unknown>>()
let actions: IssueViewActions

beforeEach(() => {
  updateIssueView.mockReset().mockImplementation(async (_id, change) => ({ ...view, ...change, revision: 5 }))
  deleteIssueView.mockReset().mockResolvedValue()
  useIssueViewRenameStore.getState().stop()
})

/** The header of an issue page, with the saved view open. */
function Header() {
  const current = useIssueViewActions()
  useEffect(() => {
    actions = current
  }, [current])
  const isRenaming = useIssueViewRenameStore(({ target }) => target?.viewId === view.id)
  return (
    <CollectionPageHeader
      title={view.name}
      titleField={
        isRenaming && (
          <ViewNameInput
            initial={view.name}
            onCommit={(name) => void current.rename(view, name)}
            onDone={() => useIssueViewRenameStore.getState().stop()}
          />
        )
      }
      menu={
        <ViewSwitcherItems
          title="Issues"
          scope={WORKSPACE_SCOPE}
          views={[view]}
          activeView={view}
          actions={current}
          onSelect={() => {}}
          onCreate={() => {}}
          onDelete={() => {}}
        />
      }
    />
  )
}

const open = () =>
  show(
    <>
      <Header />
      <Toaster />
    </>,
    {
      server: {
        createIssueView,
        updateIssueView,
        deleteIssueView,
        listIssueViews: async () => [view],
        getIssueViewPreference: async () => ({ prefs: { order: [] }, updated_at: '2026-01-02' }),
        putIssueViewPreference,
        listPins: async () => [],
      },
    },
  )

it('renames a view from the menu of its page', async () => {
  await open()
  await page.getByRole('button', { name: 'Storm damage' }).click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  const field = page.getByRole('textbox', { name: 'View name' })
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  await expect.element(field).toHaveFocus()
  const heard: string[] = []
  const listen = ({ key }: KeyboardEvent) => heard.push(key)
  window.addEventListener('keydown', listen)
  await userEvent.keyboard('Hail{Control>}k{/Control}{Enter}')
  window.removeEventListener('keydown', listen)
  expect(heard, 'The window hears the shortcut of the palette, but no letters').toEqual(['k'])
  await expect.element(field).not.toBeInTheDocument()
  expect(updateIssueView).toHaveBeenCalledExactlyOnceWith('v1', { name: 'Hail', expected_revision: 4 })
})

it('shows a refused name with the error', async () => {
  await open()
  updateIssueView.mockRejectedValueOnce(new ApiError('That name is taken.', 422, ''))
  await page.getByRole('button', { name: 'Storm damage' }).click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await expect.element(page.getByRole('textbox', { name: 'View name' })).toHaveFocus()
  await userEvent.keyboard('Hail{Enter}')
  await expect.element(page.getByText(/Could not save the view/)).toBeVisible()
  await expect.element(page.getByText('Hail', { exact: true })).toBeVisible()
})

it.each([
  { when: 'Enter is pressed', keys: 'Hail{Enter}', commits: ['Hail'], done: [true] },
  { when: 'the field loses the focus', keys: 'Hail{Tab}', commits: ['Hail'], done: [false] },
  { when: 'Escape is pressed', keys: 'Hail{Escape}', commits: [], done: [false] },
  { when: 'only blanks were typed', keys: '  {Enter}', commits: [], done: [true] },
])('finishes a name once when $when', async ({ keys, commits, done }) => {
  const onCommit = vi.fn<(name: string) => void>()
  const onDone = vi.fn<(submitted: boolean) => void>()
  await render(
    <InWindow>
      <ViewNameInput initial="Storm" {...{ onCommit, onDone }} />
      <button type="button">Next</button>
    </InWindow>,
  )
  const field = page.getByRole('textbox')
  await expect.element(field).toHaveFocus()
  for (const key of ['Enter', 'Escape'])
    field.element().dispatchEvent(new KeyboardEvent('keydown', { key, isComposing: true, bubbles: true }))
  expect(onDone).not.toHaveBeenCalled()
  await userEvent.keyboard(keys)
  await page.getByRole('button').click()
  expect(onCommit.mock.calls.flat()).toEqual(commits)
  expect(onDone.mock.calls.flat()).toEqual(done)
})

it.each(['{Enter}', '{Tab}'])(
  'keeps the name that a colleague gave the view while its field was open, after "%s"',
  async (key) => {
    const onCommit = vi.fn<(name: string) => void>()
    const field = (name: string) => (
      <InWindow>
        <ViewNameInput initial={name} onCommit={onCommit} onDone={() => {}} />
        <button type="button">Next</button>
      </InWindow>
    )
    const screen = await render(field('Storm'))
    await expect.element(page.getByRole('textbox')).toHaveFocus()
    await screen.rerender(field('Hail'))
    await userEvent.keyboard(key)
    expect(onCommit).not.toHaveBeenCalled()
  },
)

it('sends only real changes, and reports a conflict', async () => {
  await open()
  await actions.rename(view, ' Storm damage ')
  await actions.rename(view, '  ')
  await actions.setVisibility(view, 'workspace')
  expect(updateIssueView).not.toHaveBeenCalled()
  updateIssueView.mockRejectedValue(new ApiError('stale', 409, 'Conflict'))
  await actions.save(view, issueViewSeedDefinition({}))
  await expect.element(page.getByText(/Someone changed this view/)).toBeVisible()
  expect(updateIssueView).toHaveBeenCalledOnce()
})

it('keeps the filters and settings of a newer version when it saves a view', async () => {
  await open()
  const newer = { ...view, query: { moonFilters: ['full'], statusFilters: ['done'] }, display: { density: 'low' } }
  await actions.save(newer, issueViewSeedDefinition({}))
  expect(updateIssueView.mock.lastCall?.[1]).toMatchObject({
    query: { moonFilters: ['full'], statusFilters: [] },
    display: { density: 'low' },
  })
})

it('creates or saves a view once when the button is pressed twice', async () => {
  await open()
  await Promise.all([actions.duplicate(view, 'header'), actions.duplicate(view, 'header')])
  expect(createIssueView).toHaveBeenCalledOnce()
  const definition = issueViewSeedDefinition({})
  await Promise.all([actions.save(view, definition), actions.save(view, definition)])
  expect(updateIssueView).toHaveBeenCalledOnce()
  await actions.save(view, definition)
  expect(updateIssueView).toHaveBeenCalledTimes(2)
})

it('names the copy of a view without the invisible characters that isolate Hebrew names in sentences', async () => {
  await open()
  await actions.duplicate({ ...view, name: 'סערה' }, 'header')
  expect(createIssueView).toHaveBeenLastCalledWith(expect.objectContaining({ name: 'סערה (copy)' }))
})

it('stars a new view in its own workspace, even after a switch to another workspace', async () => {
  const created = Promise.withResolvers<IssueView>()
  createIssueView.mockReturnValueOnce(created.promise)
  const { client } = await open()
  await vi.waitFor(() => expect(client.isFetching()).toBe(0))
  const duplicate = actions.duplicate(view, 'header')
  setCurrentWorkspace('other', 'other')
  created.resolve({ ...view, id: 'v2' })
  await duplicate
  await vi.waitFor(() => expect(putIssueViewPreference).toHaveBeenCalledOnce())
  expect(putIssueViewPreference.mock.calls).toMatchObject([
    [{ prefs: { order: expect.arrayContaining(['view:v2']) } }, 'acme'],
  ])
})

it('leaves a deleted view only on its own page', async () => {
  await open()
  const { setActive } = useActiveIssueViewStore.getState()
  const [workspace, mine] = [WORKSPACE_SCOPE, MY_VIEW_SCOPE].map((scope) => issueViewContainerKey('acme', scope))
  setActive(workspace!, view.id)
  setActive(mine!, 'v2')
  deleteIssueView.mockRejectedValueOnce(new Error('offline'))
  await expect(actions.remove(view)).rejects.toThrow('offline')
  expect(useActiveIssueViewStore.getState().active[workspace!]).toBe('v1')
  await actions.remove(view)
  expect(useActiveIssueViewStore.getState().active).toMatchObject({ [workspace!]: null, [mine!]: 'v2' })
})
