import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { DropdownMenu, DropdownMenuContent, dropdownPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import type { ReactNode } from 'react'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { SettingsPageFrame } from '../../settings/navigation/settings-page-frame.tsx'
import { show as showInWorkspace } from '../pickers/pickers.test-support.tsx'
import { buildQuickActionBody } from './build-quick-action-body.ts'
import { QuickActionDialog } from './quick-action-dialog.tsx'
import { QuickActionsMenu } from './quick-actions-menu.tsx'
import { QuickActionsSection } from './quick-actions-section.tsx'
import { QuickActionsSub } from './quick-actions-sub.tsx'
import { QuickActionsTab } from './quick-actions-tab.tsx'

const action = (name: string, fields: Partial<QuickAction> = {}) => ({
  id: name,
  name,
  prompt: 'Do it',
  status: 'active',
  assignee_type: 'agent',
  assignee_id: 'fern',
  target_name: 'Fern',
  ...fields,
})
const six = ['One', 'Two', 'Three', 'Four', 'Five', 'Six'].map((name) => action(name))

const runQuickAction = vi.fn<(issueId: string, id: string) => Promise<unknown>>()
const refused = () => Promise.reject(new ApiError('No', 403, '', { code: 'invocation_not_allowed' }))
const ranAs = (status?: string) => async () => ({ id: 'c', trigger_outcomes: status ? [{ status }] : [] })
beforeEach(() => void runQuickAction.mockReset())

const show = (children: ReactNode, quick_actions: unknown[] = six) =>
  showInWorkspace(
    <>
      {children}
      <Toaster />
    </>,
    { server: { listQuickActions: async () => ({ quick_actions }), runQuickAction } },
  )
const button = (name: string | RegExp) => page.getByRole('button', { name })
const blockedDialog = page.getByRole('alertdialog')

it('the sidebar shows five active actions, and the rest when asked', async () => {
  await show(<QuickActionsSection issueId="i" />, [...six, action('Old', { status: 'archived' })])
  const header = button(/^Quick actions/)
  await expect.element(header).toHaveTextContent('Quick actions6')
  await expect.element(button(/^Six/)).not.toBeInTheDocument()
  await button('1 more').click()
  await expect.element(button(/^Six/)).toBeVisible()
  await expect.element(header).toHaveTextContent(/^Quick actions$/)
  await expect.element(button(/^Old/)).not.toBeInTheDocument()
})

it.each([
  { status: 'queued', kind: 'success', said: 'Run queued for Fern' },
  { status: 'coalesced', kind: 'info', said: 'Added to the queued run for Fern' },
  { status: 'deferred', kind: 'info', said: 'Run put off for Fern' },
  { status: 'blocked', kind: 'error', said: 'Comment posted, but no run started for Fern' },
  { status: undefined, kind: 'info', said: 'Comment posted' },
])('a run that is $status is told as $kind', async ({ status, kind, said }) => {
  runQuickAction.mockImplementation(ranAs(status))
  await show(<QuickActionsSection issueId="i" />)
  await button(/^Two/).click()
  const toast = page.getByText(said, { exact: true })
  await expect.element(toast).toBeVisible()
  expect(toast.element().closest('[data-type]')?.getAttribute('data-type')).toBe(kind)
  expect(runQuickAction.mock.calls).toEqual([['i', 'Two']])
})

it('a refusal opens a dialog where the surface stays', async () => {
  runQuickAction.mockImplementation(refused)
  const onRun = vi.fn<(action: QuickAction, ran: Promise<boolean>) => void>()
  await show(<QuickActionsMenu issueId="i" onRun={onRun} />)
  await button('Quick actions').click()
  await page.getByRole('menuitem', { name: /^One/ }).click()
  await expect.element(blockedDialog).toHaveTextContent('The quick action “One” starts an agent')
  expect(await onRun.mock.calls[0]?.[1]).toBe(false)
  // The refusal is shown in the dialog only, not also in a toast.
  expect(page.getByText(/^The quick action/).elements()).toHaveLength(1)
  await blockedDialog.getByRole('button', { name: 'Close' }).click()
  await expect.element(blockedDialog).not.toBeInTheDocument()
})

it('the button of the menu keeps the focus while an action runs', async () => {
  runQuickAction.mockReturnValue(new Promise(() => {}))
  await show(<QuickActionsMenu issueId="i" />)
  await button('Quick actions').click()
  await expect.element(page.getByRole('menuitem', { name: /^One/ })).toBeVisible()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(button('Quick actions')).toHaveAttribute('aria-busy', 'true')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  await userEvent.keyboard('{Enter}')
  await expect.element(button('Quick actions')).toHaveFocus()
  expect(page.getByRole('menu').elements()).toEqual([])
})

it('a refusal is a toast where the surface has gone', async () => {
  let refuse: () => void = () => {}
  runQuickAction.mockImplementation(() => new Promise<void>((resolve) => (refuse = resolve)).then(refused))
  const menu = (open: boolean) => (
    <>
      {open && (
        <DropdownMenu open>
          <DropdownMenuContent>
            <QuickActionsSub issueId="i" primitives={dropdownPrimitives} />
          </DropdownMenuContent>
        </DropdownMenu>
      )}
      <Toaster />
    </>
  )
  const { rerender } = await show(menu(true))
  await page.getByRole('menuitem', { name: 'Quick actions' }).click()
  await page.getByRole('menuitem', { name: /^One/ }).click()
  await expect.poll(() => runQuickAction.mock.calls.length).toBe(1)
  await rerender(menu(false))
  refuse()
  await expect.element(page.getByText(/^The quick action “One” starts an agent/)).toBeVisible()
  await expect.element(blockedDialog).not.toBeInTheDocument()
})

it.each([
  [{}, '[@Fern](mention://agent/fern)\n\nDo it'],
  [{ target_name: 'Fern [old]' }, '[@Fern \\[old\\]](mention://agent/fern)\n\nDo it'],
  [{ assignee_type: '', assignee_id: '', target_name: '' }, 'Do it'],
  [{ assignee_type: '', target_missing: true }, null],
  [{ target_name: '' }, null],
  [{ assignee_type: 'member' }, null],
])('the draft of an action with %j', (fields, body) => {
  expect(buildQuickActionBody(action('One', fields))).toBe(body)
})

it('asks before Escape discards a typed prompt', async () => {
  const onOpenChange = vi.fn<(open: boolean) => void>()
  await show(<QuickActionDialog open action={undefined} onOpenChange={onOpenChange} onSubmit={async () => {}} />)
  await page.getByRole('textbox', { name: 'Prompt' }).fill('Sum up the discussion')
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('alertdialog')).toBeVisible()
  expect(onOpenChange).not.toHaveBeenCalled()
  await button('Discard changes').click()
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false, expect.anything())
})

it('the table of the settings has room for who sees an action when the text is large', async () => {
  await page.viewport(1280, 800)
  document.documentElement.style.setProperty('--font-scale', '1.6')
  onTestFinished(() => void document.documentElement.style.removeProperty('--font-scale'))
  await show(
    <SettingsPageFrame title="Quick actions" href="">
      <QuickActionsTab />
    </SettingsPageFrame>,
    [action('One', { visibility: 'public', use_count: 0 })],
  )
  const badge = page.getByText('Everyone', { exact: true })
  await expect.element(badge).toBeVisible()
  const column = badge.element().parentElement!
  expect(badge.element().getBoundingClientRect().right).toBeLessThanOrEqual(column.getBoundingClientRect().right)
})
