/*
 * Checks that three long settings lists keep few rows in the DOM, and that the keyboard can still
 * reach rows that weren't rendered at first. Each case mounts its list in a scroll container as
 * high as the window, then tabs from row to row.
 */
import '@quorvel/ui/styles.css'
import { labelKeys } from '@quorvel/core/labels/keys.ts'
import type { ReactNode } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { AccessScopeChoice } from '../agents/settings/access/access-scope-choice.tsx'
import { SkillPickerList } from '../agents/components/skill-picker-list.tsx'
import { LabelManager } from '../labels/label-manager.tsx'
import { frame } from '../testing/frames.ts'
import { member, openFen } from './settings.test-support.tsx'

const names = Array.from({ length: 1000 }, (_, index) => `Row ${index}`)
const withIds = names.map((name) => ({ id: name, name, color: '#3b82f6' }))
const texts = { title: 'Scope', description: 'Who can use it' }

it.each<{ kind: string; list: ReactNode }>([
  { kind: 'labels', list: <LabelManager scope="issue" /> },
  { kind: 'skills', list: <SkillPickerList skills={withIds} selectedIds={new Set()} onToggle={() => {}} /> },
  {
    kind: 'members',
    list: (
      <AccessScopeChoice
        label="Access"
        texts={{ private: texts, workspace: texts, members: texts }}
        requiredText="Choose somebody"
        members={names.map((name) => member(name, 'member'))}
        value={{ scope: 'members', memberIds: [] }}
        onChange={() => {}}
      />
    ),
  },
])('renders only the visible ones of a thousand $kind, also while Tab moves through them', async ({ list }) => {
  const { cache, inWindow } = openFen()
  // The label case takes its rows from the query cache, while the other two lists get theirs as
  // props.
  cache.setQueryData(labelKeys.list('w1'), { labels: withIds })
  await render(
    inWindow(
      <div data-tab-scroll-root="" className="h-screen overflow-y-auto">
        {list}
      </div>,
    ),
  )
  // A function, because `elements()` returns a snapshot that doesn't follow later renders.
  const rows = () => page.getByRole('listitem').elements()
  await expect.element(page.getByText('Row 0', { exact: true })).toBeVisible()
  expect(rows().length).toBeLessThan(60)
  rows()[0]!.querySelector<HTMLElement>('button, [role=checkbox]')!.focus()
  // Focus starts on Row 0, so 40 presses end on Row 40 if each row is a single tab stop.
  for (let count = 0; count < 40; count += 1) {
    await userEvent.keyboard('{Tab}')
    await frame()
  }
  await expect.element(page.getByText('Row 40', { exact: true })).toBeInViewport()
  // If the focused row were removed while scrolling, focus would fall back to the body, and
  // `closest` would find no list item.
  expect(document.activeElement?.closest('[role=listitem]')?.textContent).toContain('Row 40')
  expect(rows().length).toBeLessThan(60)
})
