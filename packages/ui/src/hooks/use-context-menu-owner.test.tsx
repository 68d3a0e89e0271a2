import { page } from 'vitest/browser'
import { expect, it } from 'vitest'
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
import { Input } from '../components/input.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '../components/popover.tsx'
import { contextMenuOriginRef, OVERLAY_OWNER } from '../lib/context-menu-origin.ts'

/** Simulates the application's own context menu: rendered at the end of the document, and focusable. */
function openContextMenu(origin: Element): { paste: HTMLElement; close: () => void } {
  const popup = document.createElement('div')
  popup.style.cssText = 'position: fixed; inset: auto 0 0 auto; z-index: 99'
  popup.innerHTML = '<button type="button">Paste</button>'
  document.body.append(popup)
  const detach = contextMenuOriginRef(origin)(popup)
  return {
    paste: popup.querySelector('button')!,
    close: () => {
      detach?.()
      popup.remove()
    },
  }
}

it('keeps a popover while a context menu is used on a field inside it', async () => {
  await render(
    <div>
      <p>Elsewhere</p>
      <Popover>
        <PopoverTrigger render={<Button>Open</Button>} />
        <PopoverContent>
          <Input aria-label="Name" />
        </PopoverContent>
      </Popover>
    </div>,
  )
  await page.getByRole('button', { name: 'Open' }).click()
  const field = page.getByRole('textbox')
  await expect.element(field).toBeVisible()

  const own = openContextMenu(field.element())
  await page.elementLocator(own.paste).click()
  await expect.element(own.paste).toHaveFocus()
  await expect.element(field).toBeVisible()
  own.close()
  await field.click()

  const foreign = openContextMenu(page.getByText('Elsewhere').element())
  await page.elementLocator(foreign.paste).click()
  await expect.element(field).not.toBeInTheDocument()
  foreign.close()
})

it('keeps every menu around the field, two levels deep', async () => {
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button>Open</Button>} />
      <DropdownMenuContent>
        <DropdownMenuItem>First</DropdownMenuItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>More</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <Input aria-label="Name" />
          </DropdownMenuSubContent>
        </DropdownMenuSub>
      </DropdownMenuContent>
    </DropdownMenu>,
  )
  await page.getByRole('button', { name: 'Open' }).click()
  await page.getByRole('menuitem', { name: 'More' }).click()
  const field = page.getByRole('textbox')
  await expect.element(field).toBeVisible()
  const own = openContextMenu(field.element())
  own.paste.focus()
  own.paste.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  own.paste.click()
  await expect.element(field).toBeVisible()
  await expect.element(page.getByRole('menuitem', { name: 'First' })).toBeInTheDocument()
  own.close()
})

it('lends the context menu the owner of its field, as long as it is open', () => {
  const editor = document.createElement('div')
  editor.setAttribute(OVERLAY_OWNER, 'composer')
  const popup = document.createElement('div')
  const detach = contextMenuOriginRef(editor.appendChild(document.createElement('p')))(popup)
  expect(popup.getAttribute(OVERLAY_OWNER)).toBe('composer')
  detach?.()
  expect(popup.hasAttribute(OVERLAY_OWNER)).toBe(false)
})
