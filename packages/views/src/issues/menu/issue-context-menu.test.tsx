import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { useContextMenuScope, type ContextMenuScope } from '../../context-menu/context-menu-scopes.ts'
import { useRegisterIssueBatchMenu, type IssueBatchMenu } from '../../context-menu/issue-context-menu.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { show as showInWorkspace, type Workspace } from '../pickers/pickers.test-support.tsx'
import { IssueActionsContextMenu, IssueContextMenuProvider } from './issue-context-menu-provider.tsx'

const issues = [
  makeIssue({ id: 'one', identifier: 'QRV-1', title: 'Wings', creator_type: 'member', creator_id: 'mira' }),
  makeIssue({ id: 'two', identifier: 'QRV-2', title: 'Rudder', creator_type: 'member', creator_id: 'priya' }),
]
const renders = vi.fn<(id: string) => void>()

function Row({ issue }: { issue: Issue }) {
  renders(issue.id)
  return (
    <IssueActionsContextMenu issue={issue}>
      <button type="button" className="m-4 block">
        {issue.title}
      </button>
    </IssueActionsContextMenu>
  )
}

function Comment({ scope }: { scope: ContextMenuScope }) {
  return (
    <div ref={useContextMenuScope(() => scope)}>
      <Row issue={issues[0]!} />
      <input aria-label="Reply" />
    </div>
  )
}

function Toolbar({ menu }: { menu: IssueBatchMenu }) {
  useRegisterIssueBatchMenu(menu)
  return null
}

const show = (children: ReactNode, { server, ...workspace }: Workspace = {}) =>
  showInWorkspace(
    <NavigationProvider value={stillNavigation()}>
      <IssueContextMenuProvider>{children}</IssueContextMenuProvider>
      <Toaster />
    </NavigationProvider>,
    {
      ...workspace,
      server: {
        listPins: async () => [],
        listQuickActions: async () => ({ quick_actions: [] }),
        listAgentTaskSnapshot: async () => [],
        ...server,
      },
    },
  )

const row = (name: string) => page.getByRole('button', { name })
const item = (name: string | RegExp) => page.getByRole('menuitem', { name })
const marked = () => Array.from(document.querySelectorAll('button[data-popup-open]'), ({ textContent }) => textContent)

afterEach(() => {
  useModalStore.setState({ modal: null, data: undefined })
  vi.restoreAllMocks()
})

it('has one menu for all rows, and opens it without rendering them again', async () => {
  await show(issues.map((issue) => <Row key={issue.id} issue={issue} />))
  renders.mockClear()
  await row('Rudder').click({ button: 'right' })
  await expect.element(item('Rename…')).toBeVisible()
  expect(marked()).toEqual(['Rudder'])
  // The backdrop of the open menu covers the row above it.
  await page.getByText('Wings').click({ button: 'right', force: true })
  await vi.waitFor(() => expect(marked()).toEqual(['Wings']))
  await item('Rename…').click()
  expect(useModalStore.getState().data).toMatchObject({ issueId: 'one', title: 'Wings' })
  await vi.waitFor(() => expect(marked()).toEqual([]))
  expect(renders).not.toHaveBeenCalled()
})

it('leaves several selected issues to their own menu, while there is one', async () => {
  const openAt = vi.fn<IssueBatchMenu['openAt']>()
  const menu = { covers: (id: string) => id === 'one', openAt }
  const rows = issues.map((issue) => <Row key={issue.id} issue={issue} />)
  await show([<Toolbar key="toolbar" menu={menu} />, rows])
  await row('Wings').click({ button: 'right' })
  expect([openAt.mock.calls.length, item('Rename…').elements().length]).toEqual([1, 0])
  await row('Rudder').click({ button: 'right' })
  await expect.element(item('Rename…')).toBeVisible()
  expect(openAt).toHaveBeenCalledOnce()
})

it('ends with the actions of the object around the issue, which may keep the focus', async () => {
  const reply = () => setTimeout(() => document.querySelector('input')!.focus())
  await show(
    <Comment scope={{ label: 'Comment', groups: [[], [{ key: 'reply', label: 'Reply to it', onSelect: reply }]] }} />,
  )
  await row('Wings').click({ button: 'right' })
  await item('Comment').click()
  await item('Reply to it').click()
  await expect.element(item('Comment')).not.toBeInTheDocument()
  expect(document.activeElement).toBe(document.querySelector('input'))
})

it('tells of a run that could not be stopped, though menu and question are gone', async () => {
  const task = (id: string, status: string, agent_id: string) => ({ id, issue_id: 'one', status, agent_id })
  let refuse = (_: Error) => {}
  const cancelTask = vi.fn(() => new Promise((_, reject) => (refuse = reject)))
  await show(<Row issue={issues[0]!} />, {
    server: {
      listAgentTaskSnapshot: async () => [
        task('a', 'running', 'fern'),
        task('b', 'running', 'atlas'),
        task('c', 'queued', 'otis'),
      ],
      cancelTask,
    },
  })
  await row('Wings').click({ button: 'right' })
  await expect.element(item('Stop run: Fern')).toBeVisible()
  expect(item(/^Stop run/).elements()).toHaveLength(2)
  await item('Stop run: Atlas').click()
  // Unlike the menu, the dialog must not pass right-clicks on to the page below it.
  const onContextMenu = vi.fn()
  document.addEventListener('contextmenu', onContextMenu)
  await page.getByRole('alertdialog').click({ button: 'right' })
  document.removeEventListener('contextmenu', onContextMenu)
  expect(onContextMenu).toHaveBeenCalledOnce()
  await page.getByRole('button', { name: 'Stop run' }).click()
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()
  expect(cancelTask.mock.calls).toEqual([['one', 'b']])
  refuse(new ApiError('The agent does not answer', 500, ''))
  await expect.element(page.getByText('The agent does not answer')).toBeVisible()
})

it.each([
  { who: 'an owner', userId: 'mira', deletion: 'offered', edits: true },
  { who: 'a member, of somebody else’s issue', userId: 'wang', deletion: 'disabled', edits: true },
  { who: 'a guest', userId: 'guest', deletion: 'absent', edits: false },
])('offers $who what they may do', async ({ userId, deletion, edits }) => {
  await show(<Row issue={issues[0]!} />, {
    userId,
    members: [
      { user_id: 'mira', name: 'Mira', role: 'owner' },
      { user_id: 'wang', name: 'Wang', role: 'member' },
      { user_id: 'guest', name: 'Gus', role: 'guest' },
    ] as never,
  })
  await row('Wings').click({ button: 'right' })
  await expect.element(item('Copy link')).toBeVisible()
  const [remove] = item('Delete issue…').elements()
  expect(!remove ? 'absent' : remove.ariaDisabled === 'true' ? 'disabled' : 'offered').toBe(deletion)
  // On an issue's page, guests can change its title and description, but none of its fields.
  await expect.element(item('Rename…')).toBeVisible()
  expect(item('Status').elements()).toHaveLength(edits ? 1 : 0)
})

it('changes a field from a submenu, in which typing only searches', async () => {
  const updateIssue = vi.fn(async (_: string, updates: object) => ({ ...issues[0]!, ...updates }))
  await show(<Row issue={{ ...issues[0]!, status: 'backlog' }} />, { server: { updateIssue } })
  await row('Wings').click({ button: 'right' })
  await item(/^Assignee/).click()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('priya')
  await page.getByRole('option', { name: 'Priya Raman' }).click()
  await vi.waitFor(() => expect(updateIssue.mock.calls[0]?.[1]).toMatchObject({ assignee_id: 'priya' }))
  await expect.element(item('Rename…')).not.toBeInTheDocument()
})
