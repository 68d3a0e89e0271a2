/*
 * Tests the two row menus in a real browser: the button menu that is hidden from hovering
 * pointers, and the menu that opens at a point. Both use the `groups` fixture, whose empty first
 * group must leave no trace, and the `items` locator, which looks up the menu items afresh on each
 * use. `archive` is never reset, so its call count holds only while a single test clicks it.
 */
import '@quorvel/ui/styles.css'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { RowMenuState } from '../popups/point-menu.ts'
import type { MenuAction } from './context-menu-scopes.ts'
import { RowActionsMenu, RowActionsPointMenu } from './row-actions-menu.tsx'

const archive = vi.fn<() => void>()
const groups: MenuAction[][] = [
  [],
  [{ key: 'archive', label: 'Archive', onSelect: archive }],
  [{ key: 'delete', label: 'Delete', danger: true, onSelect: () => {} }],
]
const items = page.getByRole('menuitem')

it('a row shows no menu to a pointer that hovers, and is not pressed with the menu', async () => {
  const onRow = vi.fn<() => void>()
  await render(
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div onClick={onRow} onPointerDown={onRow}>
      <RowActionsMenu label="Actions" groups={groups} />
      <RowActionsMenu label="Nothing to do" groups={[[], []]} />
    </div>,
  )
  const trigger = page.getByLabelText('Actions')
  await expect.element(trigger).not.toBeVisible()
  // Dispatches the click by script. The button is hidden here, because the test browser always has a mouse.
  const click = (element: Element) => (element as HTMLElement).click()
  click(trigger.element())
  await expect.element(items.first()).toHaveTextContent('Archive')
  // Three groups go in, but the empty one is dropped, so two items remain with one separator
  // between them.
  expect([items.elements().length, document.querySelectorAll('[role=separator]').length]).toEqual([2, 1])
  click(items.first().element())
  // `onRow` covers both clicks, the one that opened the menu and the one on the item. Neither may
  // reach the row.
  expect([archive.mock.calls.length, onRow.mock.calls.length]).toEqual([1, 0])
  await expect.element(page.getByLabelText('Nothing to do')).not.toBeInTheDocument()
})

function List({ actions = groups }: { actions?: MenuAction[][] }) {
  const [menu, setMenu] = useState<RowMenuState>({ open: true, point: { x: 40, y: 60 } })
  return (
    <RowActionsPointMenu
      menu={menu}
      onOpenChange={(open) => setMenu((current) => ({ ...current, open }))}
      groups={actions}
      trailing={<p>More</p>}
    />
  )
}

it('opens at the pointer, and not at all without actions', async () => {
  const { rerender } = await render(<List />)
  await expect.element(items.first()).toBeVisible()
  const { left, top } = page.getByRole('menu').element().getBoundingClientRect()
  expect([Math.round(left), Math.round(top)]).toEqual([40, 60])
  await userEvent.keyboard('{Escape}')
  await expect.element(items.first()).not.toBeInTheDocument()
  // The new key remounts `List`, so its state starts as open again after Escape closed it. The
  // menu then stays shut because of its empty groups alone: `trailing` doesn't count as an action.
  await rerender(<List key="empty" actions={[[]]} />)
  await expect.element(page.getByText('More')).not.toBeInTheDocument()
})
