import '../styles.css'
import { useState, type ReactNode } from 'react'
import { expect, it, onTestFinished } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Button } from '../components/button.tsx'
import { Input } from '../components/input.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '../components/popover.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger } from '../components/select.tsx'
import { Textarea } from '../components/textarea.tsx'

/** A page whose button shows something else. Returns the keys that would act as shortcuts. */
async function pressIn(Page: (props: { isOpen: boolean; button: ReactNode }) => ReactNode, delay = 0) {
  const shortcuts: string[] = []
  const listen = ({ key, target }: KeyboardEvent) =>
    (target as Element).matches('input, textarea') || shortcuts.push(key)
  document.addEventListener('keydown', listen)
  onTestFinished(() => document.removeEventListener('keydown', listen))
  function Main() {
    const [isOpen, setOpen] = useState(false)
    const open = () => (delay ? setTimeout(() => setOpen(true), delay) : setOpen(true))
    return (
      <main>
        <Page isOpen={isOpen} button={<Button onClick={open}>Open</Button>} />
      </main>
    )
  }
  await render(<Main />)
  await page.getByRole('button', { name: 'Open' }).click()
  return shortcuts
}
const skills = <Input aria-label="Skills" />

it('focuses a text field that a press has shown', async () => {
  await pressIn(({ isOpen, button }) => (
    <form>
      <Input aria-label="Name" />
      {isOpen ? <Textarea aria-label="Text" /> : button}
    </form>
  ))
  await expect.element(page.getByLabelText('Text')).toHaveFocus()
})

it('types into a field that appears later or below a focused list', async () => {
  const shortcuts = await pressIn(
    ({ isOpen, button }) => (
      <div>
        {button}
        {isOpen && skills}
      </div>
    ),
    20,
  )
  await expect.element(page.getByLabelText('Skills')).toBeVisible()
  await expect.element(page.getByRole('button')).toHaveFocus()
  await userEvent.keyboard('careful')
  await expect.element(page.getByLabelText('Skills')).toHaveValue('careful')
  expect(shortcuts).toEqual([])
})

it.each([
  { what: 'another page', shown: <section>{skills}</section> },
  { what: 'a comment field', shown: <textarea aria-label="Comment" /> },
  { what: 'the address of a file', shown: <Input aria-label="Address" enterKeyHint="go" /> },
  { what: 'a name that is there already', shown: <Input aria-label="Saved" defaultValue="Name" /> },
  { what: 'a file that is there already', shown: <Textarea aria-label="File" defaultValue="Notes" /> },
])('leaves the shortcuts alone when a press has shown $what', async ({ what, shown }) => {
  const shortcuts = await pressIn(({ isOpen, button }) =>
    isOpen && what === 'another page' ? (
      shown
    ) : (
      <div>
        {button}
        {isOpen && shown}
      </div>
    ),
  )
  await expect.element(page.getByRole('textbox')).toBeVisible()
  await userEvent.keyboard('e')
  expect(shortcuts).toEqual(['e'])
})

const TypeSelect = ({ onChoose }: { onChoose?: () => void }) => (
  <Select value="" onValueChange={onChoose}>
    <SelectTrigger aria-label="Type">Text</SelectTrigger>
    <SelectContent>
      <SelectItem value="choice">Choice</SelectItem>
      <SelectItem value="number">Number</SelectItem>
    </SelectContent>
  </Select>
)

it('leaves the letters to a select that Tab has reached from the empty field', async () => {
  await pressIn(({ isOpen, button }) => (
    <div>
      {button}
      {isOpen && skills}
      {isOpen && <TypeSelect />}
    </div>
  ))
  await expect.element(page.getByLabelText('Skills')).toHaveFocus()
  await userEvent.keyboard('{Tab}{ArrowDown}')
  await expect.element(page.getByRole('option', { name: 'Choice' })).toHaveFocus()
  await userEvent.keyboard('n')
  await expect.element(page.getByRole('option', { name: 'Number' })).toHaveFocus()
  await expect.element(page.getByLabelText('Skills')).toHaveValue('')
})

function PageWithChoice({ inPopover }: { inPopover: boolean }) {
  const [isOpen, setOpen] = useState(false)
  const display = (
    <Popover>
      <PopoverTrigger>Display</PopoverTrigger>
      <PopoverContent>
        <Button onClick={() => setOpen(true)}>Table</Button>
      </PopoverContent>
    </Popover>
  )
  return (
    <main>
      <div>
        {inPopover ? display : <TypeSelect onChoose={() => setOpen(true)} />}
        {isOpen && skills}
      </div>
    </main>
  )
}

it('types into a field that a choice has shown', async () => {
  await render(<PageWithChoice inPopover={false} />)
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Choice' }).click()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('north')
  await expect.element(page.getByLabelText('Skills')).toHaveValue('north')
})

it('leaves the shortcuts alone when a choice in the command palette has shown a view with a field', async () => {
  function Main() {
    const [isOpen, setOpen] = useState(false)
    return (
      <main>
        <div>
          {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events -- only clicked here */}
          <div role="option" aria-selected tabIndex={-1} data-qv="palette-item" onClick={() => setOpen(true)}>
            Table
          </div>
          {isOpen && skills}
        </div>
      </main>
    )
  }
  await render(<Main />)
  await page.getByRole('option').click()
  await userEvent.keyboard('j')
  await expect.element(page.getByLabelText('Skills')).toHaveValue('')
})

it('leaves the keys to a popup that has shown a field behind it', async () => {
  await render(<PageWithChoice inPopover />)
  await page.getByRole('button', { name: 'Display' }).click()
  await page.getByRole('button', { name: 'Table' }).click()
  await expect.element(page.getByLabelText('Skills')).toBeVisible()
  await userEvent.keyboard('north')
  await expect.element(page.getByRole('button', { name: 'Table' })).toHaveFocus()
  await expect.element(page.getByLabelText('Skills')).toHaveValue('')
})

it('leaves the field alone after Escape has closed the popup that has shown it', async () => {
  await render(<PageWithChoice inPopover />)
  await page.getByRole('button', { name: 'Display' }).click()
  await page.getByRole('button', { name: 'Table' }).click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Table' })).not.toBeInTheDocument()
  await userEvent.keyboard('js')
  await expect.element(page.getByLabelText('Skills')).toHaveValue('')
})

it('focuses the first empty field after a press on the disabled button of a form', async () => {
  await render(
    <form>
      <Input aria-label="Name" defaultValue="Ferry" />
      <Input aria-label="Address" />
      <Button type="submit" disabled>
        Save
      </Button>
    </form>,
  )
  await page.getByRole('button').click({ force: true })
  await userEvent.keyboard('ship')
  await expect.element(page.getByLabelText('Address')).toHaveValue('ship')
})
