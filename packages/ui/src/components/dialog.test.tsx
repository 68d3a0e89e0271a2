import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useState } from 'react'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { AlertDialog, AlertDialogContent } from './alert-dialog.tsx'
import { Button } from './button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogTitle, DialogTrigger } from './dialog.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'
import { Popover, PopoverContent, PopoverTrigger } from './popover.tsx'
import { Sheet, SheetContent } from './sheet.tsx'

const onOpenChange = vi.fn<(open: boolean, details: { reason: string }) => void>()
beforeEach(() => onOpenChange.mockReset())

function press(target: Element) {
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'])
    target.dispatchEvent(
      new (type.startsWith('p') ? PointerEvent : MouseEvent)(type, { bubbles: true, cancelable: true }),
    )
}

it.each([
  { what: 'the document, under a modal dialog', modal: true, target: () => document.body, told: [] },
  { what: 'the root element, under a modal dialog', modal: true, target: () => document.documentElement, told: [] },
  {
    what: 'the document, beside a dialog that is not modal',
    modal: false,
    target: () => document.body,
    told: ['outside-press'],
  },
  {
    what: 'the veil',
    modal: true,
    target: () => document.querySelector('[data-slot=dialog-overlay]')!,
    told: ['outside-press'],
  },
])('a press on $what asks to close for $told', async ({ modal, target, told }) => {
  await render(
    <Dialog open modal={modal} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogTitle>Rename</DialogTitle>
      </DialogContent>
    </Dialog>,
  )
  await expect.element(page.getByRole('dialog', { name: 'Rename' })).toBeVisible()
  press(target())
  expect(onOpenChange.mock.calls.map(([open, { reason }]) => !open && reason)).toEqual(told)
})

it('keeps its buttons in view beside a long line that is cut', async () => {
  await render(
    <Dialog open>
      <DialogContent>
        <DialogTitle>Add skills</DialogTitle>
        <div className="flex">
          <span className="truncate">{'A line that is much longer than the dialog is wide. '.repeat(9)}</span>
        </div>
        <DialogFooter>
          <Button>Add</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>,
  )
  const edgeOf = (name: 'dialog' | 'button') =>
    page.getByRole(name, { name: 'Add' }).element().getBoundingClientRect().right
  expect(edgeOf('button')).toBeLessThan(edgeOf('dialog'))
})

it('puts long buttons on two lines instead of cutting one off', async () => {
  await page.viewport(1280, 800)
  await render(
    <Dialog open>
      <DialogContent>
        <DialogTitle>Hand it to an agent?</DialogTitle>
        <DialogFooter>
          <Button>Hand it over, but let nobody start yet</Button>
          <Button>Hand it over and start immediately</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>,
  )
  const first = page.getByRole('button', { name: 'nobody' }).element().getBoundingClientRect()
  expect(first.left).toBeGreaterThan(page.getByRole('dialog').element().getBoundingClientRect().left)
})

it('keeps its buttons in view when it is higher than the window, and the focused field above them', async () => {
  await render(
    <Dialog open>
      <DialogContent>
        <DialogTitle>Add a server</DialogTitle>
        <div style={{ height: 2000 }} />
        <input aria-label="Port" />
        <div style={{ height: 2000 }} />
        <DialogFooter>
          <Button>Add</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>,
  )
  const dialog = page.getByRole('dialog').element()
  const field = page.getByRole('textbox').element()
  field.scrollIntoView({ block: 'end' })
  const footer = dialog.querySelector('[data-slot=dialog-footer]')!.getBoundingClientRect()
  const border = 1
  expect(footer.bottom).toBeCloseTo(dialog.getBoundingClientRect().bottom - border, 0)
  expect(field.getBoundingClientRect().bottom).toBeLessThan(footer.top)
})

it.each([
  { what: 'the focus leaves it', reason: 'focus-out', leave: () => userEvent.tab() },
  { what: 'the pointer leaves what opened it', reason: 'trigger-hover', leave: () => page.getByText('Away').hover() },
])('a popover says "$reason" when $what', async ({ reason, leave }) => {
  const hovers = reason === 'trigger-hover'
  await render(
    <>
      <p style={{ marginBottom: 300 }}>Away</p>
      <Popover onOpenChange={onOpenChange}>
        <PopoverTrigger openOnHover={hovers} delay={0} render={<Button>Details</Button>} />
        <PopoverContent>Text</PopoverContent>
      </Popover>
      <Button>After</Button>
    </>,
  )
  const details = page.getByRole('button', { name: 'Details' })
  await (hovers ? details.hover() : details.click())
  await expect.element(page.getByText('Text')).toBeVisible()
  await leave()
  await expect.element(page.getByText('Text')).not.toBeInTheDocument()
  expect(onOpenChange.mock.lastCall).toMatchObject([false, { reason }])
})

it('opens no row with the click that closes a popover', async () => {
  const open = vi.fn()
  await render(
    <>
      <a data-peek-target="1" href="#row" onClick={open}>
        Row
      </a>
      <Popover>
        <PopoverTrigger render={<Button>Labels</Button>} />
        <PopoverContent>
          <input aria-label="Search" />
        </PopoverContent>
      </Popover>
    </>,
  )
  await page.getByRole('button', { name: 'Labels' }).click()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await page.getByText('Row').click()
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
  expect([open.mock.calls.length, location.hash]).toEqual([0, ''])
  page.getByText('Row').element().focus()
  await userEvent.keyboard('{Enter}')
  expect(open).toHaveBeenCalledOnce()
  await page.getByText('Row').click()
  expect(open).toHaveBeenCalledTimes(2)
})

it('closes a dialog over a popover over a menu one by one', async () => {
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button>Menu</Button>} />
      <DropdownMenuContent>
        <DropdownMenuItem>Archive</DropdownMenuItem>
        <Popover>
          <PopoverTrigger render={<Button>Details</Button>} />
          <PopoverContent>
            <Dialog>
              <DialogTrigger render={<Button>Rename</Button>} />
              <DialogContent>
                <DialogTitle>Name</DialogTitle>
              </DialogContent>
            </Dialog>
          </PopoverContent>
        </Popover>
      </DropdownMenuContent>
    </DropdownMenu>,
  )
  const layers = [
    page.getByRole('button', { name: 'Menu' }),
    page.getByRole('button', { name: 'Details' }),
    page.getByRole('button', { name: 'Rename' }),
  ]
  for (const opener of layers) await opener.click()
  await expect.element(page.getByRole('dialog', { name: 'Name' })).toBeVisible()
  for (const opener of layers.toReversed()) {
    await userEvent.keyboard('{Escape}')
    await expect.element(opener).toHaveFocus()
  }
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
})

it('closes one layer at a time, and each gives the focus back', async () => {
  await render(
    <Dialog>
      <DialogTrigger render={<Button>Open</Button>} />
      <DialogContent showCloseButton={false}>
        <DialogTitle>Dialog</DialogTitle>
        <Popover>
          <PopoverTrigger render={<Button>Details</Button>} />
          <PopoverContent>
            <DropdownMenu>
              <DropdownMenuTrigger render={<Button>Actions</Button>} />
              <DropdownMenuContent>
                <DropdownMenuItem>Archive</DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          </PopoverContent>
        </Popover>
        <DialogFooter showCloseButton />
      </DialogContent>
    </Dialog>,
  )
  const button = (name: string) => page.getByRole('button', { name })
  const names = ['Open', 'Details', 'Actions']
  for (const name of names) await button(name).click()
  await expect.element(page.getByRole('menuitem')).toBeVisible()
  for (const name of names.toReversed()) {
    await userEvent.keyboard('{Escape}')
    await expect.element(button(name)).toHaveFocus()
  }
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

  await button('Open').click()
  await page.elementLocator(document.querySelector('[data-slot=dialog-footer] button')!).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

it('takes the first letters after the key that has opened it', async () => {
  await render(
    <Dialog>
      <DialogTrigger>New label</DialogTrigger>
      <DialogContent>
        <DialogTitle>New label</DialogTitle>
        <input aria-label="Name" />
      </DialogContent>
    </Dialog>,
  )
  document.querySelector('button')!.click()
  await new Promise((resolve) => setTimeout(resolve))
  document.execCommand('insertText', false, 'C')
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveValue('C')
})

it.each([
  { given: 'no other element', initialFocus: undefined },
  { given: 'a disabled button', initialFocus: () => document.querySelector<HTMLElement>('[role=dialog] button') },
])('focuses its first control that can be used if it is given $given', async ({ initialFocus }) => {
  await render(
    <Dialog defaultOpen>
      <DialogContent initialFocus={initialFocus}>
        <DialogTitle>New label</DialogTitle>
        <Button disabled>Back</Button>
        <input aria-label="Name" />
      </DialogContent>
    </Dialog>,
  )
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus()
})

it('cannot be closed by the user while it is busy, unless that takes long', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const dialog = (isBusy: boolean) => (
    <Dialog open isBusy={isBusy} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogTitle>Import</DialogTitle>
      </DialogContent>
    </Dialog>
  )
  const screen = await render(dialog(true))
  const closeButton = page.getByRole('button')
  await expect.element(page.getByRole('dialog')).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  press(document.querySelector('[data-slot=dialog-overlay]')!)
  expect(onOpenChange).not.toHaveBeenCalled()
  await expect.element(closeButton).not.toBeInTheDocument()
  vi.advanceTimersByTime(5000)
  await closeButton.click()
  expect(onOpenChange).toHaveBeenCalledWith(false, expect.objectContaining({ reason: 'close-press' }))
  await screen.rerender(dialog(false))
  await screen.rerender(dialog(true))
  await expect.element(closeButton).not.toBeInTheDocument()
})

it.each([
  { what: 'a dialog', Root: Dialog, Content: DialogContent },
  { what: 'a confirmation dialog', Root: AlertDialog, Content: AlertDialogContent },
  { what: 'a sheet', Root: Sheet, Content: SheetContent },
])('a double click on a button that closes $what acts once', async ({ Root, Content }) => {
  const remove = vi.fn()
  function Question() {
    const [open, setOpen] = useState(true)
    return (
      <Root open={open}>
        <Content style={{ transitionDuration: '1s' }}>
          <Button
            onClick={() => {
              remove()
              setOpen(false)
            }}
          >
            Delete
          </Button>
        </Content>
      </Root>
    )
  }
  await render(<Question />)
  await page.getByRole('button', { name: 'Delete' }).dblClick()
  expect(remove).toHaveBeenCalledOnce()
})

it('stays open after a double click on the button that opens it, and takes the next letters', async () => {
  await page.viewport(900, 700)
  await render(
    <div style={{ height: 600 }}>
      <Dialog onOpenChange={onOpenChange}>
        <DialogTrigger render={<Button>New label</Button>} />
        <DialogContent>
          <DialogTitle>New label</DialogTitle>
          <input aria-label="Name" />
        </DialogContent>
      </Dialog>
    </div>,
  )
  await page.getByRole('button', { name: 'New label' }).dblClick()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  expect(onOpenChange.mock.calls.map(([open]) => open)).toEqual([true])
  await userEvent.keyboard('bug')
  await expect.element(page.getByLabelText('Name')).toHaveValue('bug')
  await userEvent.click(document.querySelector('[data-slot=dialog-overlay]')!, { position: { x: 5, y: 400 } })
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})
