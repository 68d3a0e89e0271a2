import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { Button } from '../components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../components/dropdown-menu.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '../components/select.tsx'

const names = ['Backlog', 'In progress', 'In review', 'Waiting for customer', 'Won’t do', 'None', 'No']

function Menu() {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button>Status</Button>} />
      <DropdownMenuContent>
        {names.map((name) => (
          <DropdownMenuItem key={name}>{name}</DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function List() {
  return (
    <Select items={names.map((name) => ({ label: name, value: name }))} defaultValue="Backlog">
      <SelectTrigger aria-label="Status">
        <SelectValue />
      </SelectTrigger>
      <SelectContent />
    </Select>
  )
}

const focusedItem = () => document.activeElement?.closest('[role=menuitem], [role=option]')?.textContent

it.each([
  { typed: 'review', found: 'In review' },
  { typed: 'in r', found: 'In review' },
  { typed: 'ww', found: 'Won’t do' },
  { typed: 'no', found: 'No' },
  { typed: 'won{ArrowUp}in p', found: 'In progress' },
  { typed: 'i{Backspace}w', found: 'Waiting for customer' },
])('typing "$typed" in a menu or select finds "$found"', async ({ typed, found }) => {
  for (const Popup of [Menu, List]) {
    const { unmount } = await render(<Popup />)
    await userEvent.keyboard('{Tab}{Enter}')
    await expect.poll(focusedItem).toMatch(/^Backlog/)
    await userEvent.keyboard(`{Home}${typed}`)
    await expect.poll(focusedItem).toBe(found)
    await unmount()
  }
})

it('finds a name beside an avatar with its first letter', async () => {
  await render(
    <DropdownMenu defaultOpen>
      <DropdownMenuContent>
        {['Larkfield', 'Lighthouse'].map((name) => (
          <DropdownMenuItem key={name}>
            <span>{name[0]}</span>
            {name}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>,
  )
  await expect.poll(() => document.activeElement?.role).toMatch(/^menu/)
  await userEvent.keyboard('lig')
  await expect.poll(focusedItem).toBe('LLighthouse')
})
