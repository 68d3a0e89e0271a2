import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { Button } from '../components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '../components/dropdown-menu.tsx'
import { middleOf, mouse } from '../drag/mouse.test-support.ts'

async function openSubmenu(onCopy?: () => void) {
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button>Open</Button>} />
      <DropdownMenuContent>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Relations</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            {['Parent', 'Sub-issue', 'Blocker', 'Blocked', 'Duplicate'].map((name) => (
              <DropdownMenuItem key={name}>{name}</DropdownMenuItem>
            ))}
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuItem onClick={onCopy}>Copy link</DropdownMenuItem>
        <DropdownMenuItem>Rename</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>,
  )
  await page.getByRole('button', { name: 'Open' }).click()
  const trigger = page.getByRole('menuitem', { name: 'Relations' })
  await trigger.hover()
  const last = page.getByRole('menuitem', { name: 'Duplicate' })
  await expect.element(last).toBeVisible()
  const from = middleOf(trigger.element())
  const sibling = middleOf(page.getByRole('menuitem', { name: 'Copy link' }).element())
  return { from, last, sibling, onWay: { x: from.x + 40, y: sibling.y } }
}

it('a submenu stays open while the pointer rests on its way there', async () => {
  const { from, onWay, last } = await openSubmenu()
  // On a busy machine, the pointer would otherwise rest for too long.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await mouse.move(from, onWay)
  vi.advanceTimersByTime(250)
  await mouse.move(onWay, middleOf(last.element()))
  vi.advanceTimersByTime(250)
  await expect.element(last).toHaveAttribute('data-highlighted')
})

it('a submenu closes if the pointer goes down or stays on another item', async () => {
  const { from, sibling, onWay, last } = await openSubmenu()
  await mouse.move(from, sibling)
  await expect.element(last).not.toBeInTheDocument()
  await page.getByRole('menuitem', { name: 'Relations' }).hover()
  await expect.element(last).toBeVisible()
  await mouse.move(from, onWay)
  await expect.element(last).not.toBeInTheDocument()
})

it('a press on the way to a submenu reaches the item under the pointer', async () => {
  const onCopy = vi.fn()
  const { from, onWay } = await openSubmenu(onCopy)
  await mouse.move(from, onWay)
  await mouse.pressAtOnce(onWay)
  await mouse.release(onWay)
  await expect.poll(() => onCopy.mock.calls.length).toBe(1)
})

it('the arrow keys go to the submenu that the pointer has opened, not to the menu behind it', async () => {
  await openSubmenu()
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(page.getByRole('menuitem', { name: 'Parent' })).toHaveFocus()
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(page.getByRole('menuitem', { name: 'Sub-issue' })).toHaveFocus()
  await userEvent.keyboard('{ArrowLeft}{ArrowDown}')
  await expect.element(page.getByRole('menuitem', { name: 'Copy link' })).toHaveFocus()
})

it('a letter highlights an item of a submenu only if the item begins with it', async () => {
  const { last } = await openSubmenu()
  await userEvent.keyboard('x')
  expect(document.querySelector('[data-slot=dropdown-menu-sub-content] [data-highlighted]')).toBe(null)
  await userEvent.keyboard('{Backspace}d')
  await expect.element(last).toHaveFocus()
})

it('letters that led to a submenu are not part of the name of its item', async () => {
  const { last } = await openSubmenu()
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}re{ArrowRight}')
  await expect.element(page.getByRole('menuitem', { name: 'Parent' })).toHaveFocus()
  await userEvent.keyboard('d')
  await expect.element(last).toHaveFocus()
})
