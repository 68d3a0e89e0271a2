/*
 * Tests the project picker and the project mention in a real browser, with a fixed list of
 * projects. The picker tests cover which rows are offered, the search by pinyin, the focus after
 * opening and the disabled state. The last test places mentions in a comment that has a context
 * menu of its own, to check that both menus come together.
 */
import { loadPinyin } from '@quorvel/core/lib/pinyin.ts'
import { Archive } from 'lucide-react'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { went } from '../../actors/actors.test-support.tsx'
import { useContextMenuScope } from '../../context-menu/context-menu-scopes.ts'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ProjectMentionCard } from './project-mention-card.tsx'
import { ProjectPicker } from './project-picker.tsx'

/**
 * Two projects are archived, so that a test can choose one and check that the other is left out.
 * Two have no icon and one has a Chinese title, for the folder and for the pinyin search.
 */
const projects = [
  { id: 'app', title: 'App', icon: '📱' },
  { id: 'old', title: 'Old one', archived_at: '2026-01-01' },
  { id: 'older', title: 'Older one', archived_at: '2026-01-01' },
  { id: 'board', title: '任务看板' },
]
beforeEach(() => vi.clearAllMocks())

it('offers the projects in use and the one that is chosen, also by how they are read', async () => {
  // Loaded up front, because the search below depends on the pinyin data.
  await loadPinyin()
  const onUpdate = vi.fn()
  await show(<ProjectPicker projectId="old" onUpdate={onUpdate} />, { projects })
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  const rows = page.getByRole('option')
  await expect.element(rows.first()).toBeVisible()
  // The text of a row is its icon, title and tag run together. "Old one" is listed although it is
  // archived, because it is the chosen project; "Older one" is missing.
  expect(rows.elements().map(({ textContent }) => textContent)).toEqual([
    'No project',
    '📱App',
    '📁Old oneArchived',
    '📁任务看板',
  ])
  // The letters are the pinyin initials of 任务看板 (ren wu kan ban). Enter then picks the only match.
  await userEvent.keyboard('rwkb{Enter}')
  expect(onUpdate.mock.calls).toEqual([[{ project_id: 'board' }]])
})

it('takes the keys that are pressed right after opening it', async () => {
  await show(<ProjectPicker projectId={null} onUpdate={() => {}} />, { projects })
  // The mock never runs its callback, so the search field must get the focus without waiting for
  // an animation frame. Otherwise the first keys pressed would be lost.
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1)
  await page.getByRole('button').click()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  nextFrame.mockRestore()
})

it('stays closed when it is disabled', async () => {
  // `open` is set as well, to show that `disabled` wins over it.
  await show(<ProjectPicker projectId={null} disabled open trigger="Project" onUpdate={() => {}} />, { projects })
  await expect.element(page.getByRole('button', { name: 'Project' })).toBeDisabled()
  expect(page.getByRole('listbox').elements()).toEqual([])
})

/** A comment that mentions a project. */
function Comment() {
  const scope = useContextMenuScope(() => ({
    label: 'Comment',
    groups: [[{ key: 'archive', icon: Archive, label: 'Archive it', onSelect: () => {} }]],
  }))
  return (
    <div ref={scope}>
      <ProjectMentionCard projectId="app" />
      <ProjectMentionCard projectId="gone" fallbackLabel="Billing" />
    </div>
  )
}

it('leads from a text to a project, and has its menu and that of the text around it', async () => {
  // "app" is in the list and needs no request. "gone" isn't, so it is requested, fails and falls
  // back to its label.
  const server = { getProject: () => Promise.reject(new Error('Gone')), listPins: async () => [] }
  await show(<Comment />, { projects, server })
  await expect.element(page.getByRole('link', { name: 'Billing' })).toHaveClass('project-mention')
  const link = page.getByRole('link', { name: 'App' })
  await link.click({ button: 'right' })
  await expect.element(page.getByRole('menuitem', { name: 'Pin to sidebar' })).toBeVisible()
  // This entry is the submenu of the surrounding comment, named after the label of its scope.
  await expect.element(page.getByRole('menuitem', { name: 'Comment' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await link.click()
  // Exactly one navigation is expected, so the right-click before must not have followed the link.
  expect(went.mock.calls).toEqual([['push', '/acme/projects/app']])
})
