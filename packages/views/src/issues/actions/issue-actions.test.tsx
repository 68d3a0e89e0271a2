/*
 * Tests the actions of `useIssueActions` in a real browser page, together with the rule for who
 * may delete an issue. A small component calls the hook and publishes its result in `actions`, so
 * that the tests can call the actions directly. What they cause is read from the fake server, from
 * spies, from toasts, or from the modal store, which is shared by all tests and reset after each
 * one.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { canDeleteIssue } from '@quorvel/core/issues/issue-deletion-rights.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useEffect } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { useModalStore } from '../../modals/modal-store.ts'
import type { NavigationAdapter } from '../../navigation/navigation-adapter.ts'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { show as showInWorkspace, type Workspace } from '../pickers/pickers.test-support.tsx'
import { type IssueSurfaceActions, IssueSurfaceActionsProvider } from '../surface/context/surface-actions.tsx'
import { type IssueActions, useIssueActions } from './use-issue-actions.ts'

let actions: IssueActions
function Menu({ issue }: { issue: Issue | null }) {
  const current = useIssueActions(issue)
  // The effect has no dependency list, so it runs after each render and `actions` belongs to the
  // latest one. `togglePin` needs this: a function from an older render would still see the old
  // pin state.
  useEffect(() => {
    actions = current
  })
  return <p>{current.isPinned ? 'pinned' : 'not pinned'}</p>
}

interface Around {
  server?: Workspace['server']
  navigation?: Partial<NavigationAdapter>
  surface?: Partial<IssueSurfaceActions>
}
/**
 * Renders the menu for `issue`. Without `surface` there is no provider around it, so the hook has
 * to write by itself. A `server` that is passed in is merged over an empty list of pins.
 */
function show(issue: Issue | null, { server, navigation, surface }: Around = {}) {
  const menu = <Menu issue={issue} />
  return showInWorkspace(
    <NavigationProvider value={stillNavigation(navigation)}>
      {surface ? (
        <IssueSurfaceActionsProvider actions={surface as IssueSurfaceActions}>{menu}</IssueSurfaceActionsProvider>
      ) : (
        menu
      )}
      <Toaster />
    </NavigationProvider>,
    { server: { listPins: async () => [], ...server } },
  )
}

const issue = makeIssue({
  id: 'one',
  identifier: 'QRV-12',
  title: 'Cut [draft]',
  status: 'todo',
  parent_issue_id: 'up',
})
const toFern = { assignee_type: 'agent', assignee_id: 'fern' } as const
/**
 * Returns the open dialog as a pair of its name and data, or the store's null if none is open.
 */
const dialog = () => {
  const { modal, data } = useModalStore.getState()
  return modal && [modal, data]
}
// The store outlives the rendered component, so a dialog left open here would show up in the next
// test.
afterEach(() => {
  useModalStore.setState({ modal: null, data: undefined })
  vi.restoreAllMocks()
})

it('writes fields as the page does, and by itself outside of one', async () => {
  const updateIssue = vi.fn<IssueSurfaceActions['updateIssue']>()
  // With a surface around it, the hook hands over the id, the fields and the options, and adds its
  // own error message. The mock never calls `onSettled`.
  const inPage = await show(issue, { surface: { updateIssue } })
  const onSettled = vi.fn<() => void>()
  actions.updateField({ priority: 'high' }, { onSettled })
  const errorMessage = 'Could not save the change. Try again.'
  expect(updateIssue.mock.calls).toEqual([['one', { priority: 'high' }, { onSettled, errorMessage }]])
  await inPage.unmount()

  // The first request succeeds and the second fails with a conflict, so one fake server covers
  // both outcomes.
  const sent: unknown[] = []
  const server = {
    async updateIssue(...change: unknown[]) {
      sent.push(change)
      if (sent.length === 1) return { ...issue, parent_issue_id: null }
      throw new ApiError('Conflict', 409, '', { code: 'revision_conflict' })
    },
  }
  await show(issue, { server })
  actions.removeParent()
  await expect.element(page.getByText('Parent issue removed')).toBeVisible()
  actions.updateField({ priority: 'high' }, { onSettled })
  await expect.element(page.getByText('Someone changed this at the same time')).toBeVisible()
  // The one call comes from the failed request: `onSettled` also runs after errors, and
  // `removeParent` wasn't given it.
  expect(onSettled).toHaveBeenCalledOnce()
  expect(sent).toEqual([
    ['one', { parent_issue_id: null, stage: null }],
    ['one', { priority: 'high' }],
  ])
})

it('asks before it hands work to an agent', async () => {
  const updateIssue = vi.fn<IssueSurfaceActions['updateIssue']>()
  await show(issue, { surface: { updateIssue } })
  const onSettled = vi.fn<() => void>()
  actions.updateField(toFern, { onSettled })
  expect(dialog()).toMatchObject([
    'issue-run-confirm',
    { issueIds: ['one'], mode: 'assign', assigneeType: 'agent', assigneeId: 'fern' },
  ])
  // While the dialog is open, nothing is written and the caller's callbacks stay silent.
  expect([updateIssue.mock.calls, onSettled.mock.calls]).toEqual([[], []])
})

it('opens the issue, copies its addresses, and opens dialogs about it', async () => {
  const copied: unknown[] = []
  // Replaces the browser's clipboard with one that records each text, so the test needs no
  // permission to write to it.
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue({
    writeText: async (text: string) => void copied.push(text),
  } as unknown as Clipboard)
  const [openInNewTab, openIssueInNewWindow] = [vi.fn<() => void>(), vi.fn<() => void>()]
  await show(
    { ...issue, project_id: 'p', assignee_type: 'agent' },
    { navigation: { openInNewTab, openIssueInNewWindow } },
  )
  actions.openInNewTab()
  actions.openInNewWindow?.()
  // The tab is named by the identifier alone, the window by identifier and title.
  expect([openInNewTab.mock.calls, openIssueInNewWindow.mock.calls]).toEqual([
    [['/acme/issues/QRV-12', 'QRV-12', { activate: true }]],
    [['/acme/issues/QRV-12', 'QRV-12 Cut [draft]']],
  ])

  actions.copyLink()
  actions.copyTitleAsLink()
  actions.copyCommentLink('c1')
  // The brackets in the title are escaped in the copied Markdown, as they would otherwise mix with
  // those of the link.
  const url = 'https://team.example/acme/issues/QRV-12'
  await expect.poll(() => copied).toEqual([url, `[QRV-12 Cut \\[draft\\]](${url})`, `${url}#comment-c1`])
  await expect.element(page.getByText('Link with title copied')).toBeVisible()

  actions.openRename()
  expect(dialog()).toEqual(['issue-rename', { issueId: 'one', identifier: 'QRV-12', title: 'Cut [draft]' }])
  actions.openDeleteConfirm({ onDeletedFallbackPath: '/acme/issues' })
  expect(dialog()).toEqual(['issue-delete-confirm', { issueId: 'one', onDeletedFallbackPath: '/acme/issues' }])
  actions.openCreateSubIssue()
  expect(dialog()).toEqual([
    'create-issue',
    { parent_issue_id: 'one', parent_issue_identifier: 'QRV-12', project_id: 'p' },
  ])
})

it('pins an issue and takes it down again', async () => {
  // The fake server keeps its pins in `pins`, so a list that is loaded again shows what was
  // created or deleted before.
  const pin = { id: 'pin', item_type: 'issue', item_id: 'one', position: 1 }
  let pins: unknown[] = []
  const server = {
    listPins: async () => pins,
    createPin: async () => (pins = [pin])[0],
    deletePin: async () => void (pins = []),
  }
  await show(issue, { server })
  actions.togglePin()
  await expect.element(page.getByText('pinned', { exact: true })).toBeVisible()
  actions.togglePin()
  await expect.element(page.getByText('not pinned')).toBeVisible()
  // Polls because the text on the page may change before the request reaches the fake server.
  await expect.poll(() => pins).toEqual([])
})

it('does nothing without an issue, and offers no window where none can be opened', async () => {
  await show(null)
  expect(actions.openInNewWindow).toBeUndefined()
  expect(actions.isPinned).toBe(false)
  // If an action sent a request, the fake server would throw an error with the method's name.
  for (const act of Object.values(actions) as unknown[]) if (typeof act === 'function') act({ status: 'done' })
  expect(dialog()).toBeNull()
})

/**
 * The user in the cases below is "mira". She owns the agent "fern", so she may delete what it
 * created, but not what "otis" created.
 */
const agents = [
  { id: 'fern', owner_id: 'mira' },
  { id: 'otis', owner_id: 'priya' },
]
// The type counts as well as the id: a squad or system creator with the id "mira" gives her no
// right.
it.each<[ActorType, string, boolean]>([
  ['member', 'mira', true],
  ['member', 'priya', false],
  ['agent', 'fern', true],
  ['agent', 'otis', false],
  ['squad', 'mira', false],
  ['system', 'mira', false],
])('a member may delete an issue by the %s %s: %s', (creator_type, creator_id, mayDelete) => {
  const ask = (role: 'admin' | 'member' | 'guest' | null) =>
    canDeleteIssue({ creator_type, creator_id }, 'mira', role, agents)
  // Admins may delete in every case listed, guests and users without a role in none. Only for
  // members does the creator matter.
  expect([ask('admin'), ask('member'), ask('guest'), ask(null)]).toEqual([true, mayDelete, false, false])
})
