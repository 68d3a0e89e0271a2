/*
 * Drives the shared picker parts with keys, clicks and dispatched events in a browser. Most tests
 * render a small picker of names, open it by keyboard, and then compare the marked row or the
 * calls of a mock. That picker stays open after a pick, so one test can make several choices in a
 * row. The stylesheet is loaded because the tests of long lists depend on real layout.
 */
import '@quorvel/ui/styles.css'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { useState } from 'react'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem, PickerSection } from '../../pickers/picker-item.tsx'
import { show } from './pickers.test-support.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

interface NamePickerProps {
  names: string[]
  onPick: (name: string) => void
  searchable?: boolean
  /**
   * The name of the one row that cannot be chosen.
   */
  disabled?: string
}

/** "Nobody" clears the value, as in the pickers of the application. */
function NamePicker({ names, onPick, searchable = true, disabled }: NamePickerProps) {
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  // Filters the names only. The row "Nobody" is rendered whatever the search is, so it counts
  // among the options in the tests.
  const shown = names.filter((name) => name.toLowerCase().includes(search.trim().toLowerCase()))
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      trigger="Names"
      searchable={searchable}
      onSearchChange={setSearch}
    >
      <PickerItem emptyValue onClick={() => onPick('Nobody')}>
        Nobody
      </PickerItem>
      <PickerSection label="People">
        <LongList entries={shown}>
          {(name) => (
            <PickerItem key={name} disabled={name === disabled} onClick={() => onPick(name)}>
              {name}
            </PickerItem>
          )}
        </LongList>
      </PickerSection>
      {shown.length === 0 && <PickerEmpty />}
    </PropertyPicker>
  )
}

const trigger = page.getByRole('button', { name: 'Names' })
/**
 * Recognizes the marked row by its background class. It finds only rows that are in the document,
 * so null can also mean that the marked row of a long list was not drawn.
 */
const marked = () => document.querySelector('[data-picker-item].bg-accent')?.textContent ?? null
const openByKeyboard = async () => {
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('listbox')).toBeVisible()
}

it('goes around its rows by the arrow keys and chooses with Enter', async () => {
  const onPick = vi.fn()
  await show(<NamePicker names={['Ann', 'Bob', 'Cleo']} disabled="Bob" onPick={onPick} />)
  await openByKeyboard()
  await expect.element(page.getByRole('combobox')).toHaveFocus()

  const seen: (string | null)[] = [marked()]
  for (const key of ['ArrowUp', 'ArrowDown', 'ArrowDown', 'ArrowDown']) {
    await userEvent.keyboard(`{${key}}`)
    seen.push(marked())
  }
  // Nothing is marked at first. Up goes to the last row, Down from there around to the first, and
  // the next Down to "Ann". The last one skips "Bob", who is disabled.
  expect(seen).toEqual([null, 'Cleo', 'Nobody', 'Ann', 'Cleo'])
  expect(onPick).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  expect(onPick.mock.calls).toEqual([['Cleo']])
})

it('takes the first match right after typing, never the row that clears the value', async () => {
  const onPick = vi.fn()
  await show(<NamePicker names={['Ann', 'Anton', 'Cleo']} onPick={onPick} />)
  await openByKeyboard()
  await userEvent.keyboard('an')
  expect(marked()).toBe('Ann')
  await userEvent.keyboard('{Enter}')
  // The next name replaces the one that has found the row, also after a click.
  await userEvent.keyboard('cl{Enter}')
  // The click must leave the field ready for typing: the next keys go to it without focusing it
  // again.
  await page.getByRole('option', { name: 'Cleo' }).click()
  await userEvent.keyboard('anto{Enter}')
  // "Cleo" appears twice, once by Enter and once by the click.
  expect(onPick.mock.calls).toEqual([['Ann'], ['Cleo'], ['Cleo'], ['Anton']])
  onPick.mockClear()

  // Replaces "anto" and matches no name. "Nobody" is still listed, but Enter must not fall back to
  // it.
  await userEvent.keyboard('x')
  await expect.element(page.getByText('No matches')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  expect(onPick).not.toHaveBeenCalled()

  // While an input method is composing, Enter confirms its word and must not select a row.
  await userEvent.keyboard('{Backspace}')
  // Dispatched by hand, because `isComposing` has to be set on the event itself.
  page
    .getByRole('combobox')
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }))
  expect(onPick).not.toHaveBeenCalled()
})

it('opens afresh, and gives the focus back when it closes', async () => {
  await show(<NamePicker names={['Ann', 'Cleo']} onPick={() => {}} />)
  await openByKeyboard()
  await userEvent.keyboard('cl')
  // These are "Nobody" and "Cleo".
  expect(page.getByRole('option').elements()).toHaveLength(2)
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  await expect.element(trigger).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('combobox')).toHaveValue('')
  // The search is empty again, so "Nobody" and both names are listed, and no mark is left over
  // from the last time.
  expect([page.getByRole('option').elements().length, marked()]).toEqual([3, null])
})

it('moves the focus through its rows where nothing is searched', async () => {
  const onPick = vi.fn()
  await show(<NamePicker names={['In progress', 'In review', '🧭 Route']} searchable={false} onPick={onPick} />)
  await openByKeyboard()
  // Up from the first row leads around to the last one, "🧭 Route".
  await userEvent.keyboard('{ArrowUp}{Enter}')
  // A space continues the name. Alone, it chooses the row. Each choice begins a new name.
  await userEvent.keyboard('in r{Enter}in{Enter}rou{ArrowUp} ')
  // "in r" finds "In review", and "in" alone then begins anew and finds "In progress". "rou"
  // reaches the route despite its emoji, Up moves to "In review", and the single space chooses
  // that.
  expect(onPick.mock.calls).toEqual([['🧭 Route'], ['In review'], ['In progress'], ['In review']])
  // Typed words alone choose nothing, even if one of them names a row.
  onPick.mockClear()
  // The spaces after "route" continue the typed name, so they must not choose the row it has
  // reached.
  await userEvent.keyboard('route and so on')
  expect(onPick).not.toHaveBeenCalled()
})

it('draws what it shows of thousands of rows, and the last one once the keyboard asks for it', async () => {
  const names = Array.from({ length: 5000 }, (_, at) => `Name ${at}`)
  await show(<NamePicker names={names} onPick={() => {}} />)
  await openByKeyboard()
  // The list has 5001 rows with "Nobody", of which only a small part may be in the document.
  expect(page.getByRole('option').elements().length).toBeLessThan(50)

  await userEvent.keyboard('{ArrowUp}{ArrowUp}')
  expect(marked()).toBe('Name 4998')
  // From "Name 4998", the steps lead to "Name 4999", "Nobody", "Name 0" and "Name 1".
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}')
  expect(marked()).toBe('Name 1')
  // Sends the keys without waiting for frames, as a held key can.
  for (let step = 0; step < 60; step++)
    page
      .getByRole('combobox')
      .element()
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }))
  // Sixty steps on from "Name 1". The mark is read without polling, so it must have kept up with
  // the events, and its row must be drawn.
  expect(marked()).toBe('Name 61')
  expect(page.getByRole('option').elements().length).toBeLessThan(50)
  // Only one of the names contains these digits, and it is far from the rows drawn so far.
  await userEvent.keyboard('4711')
  expect(marked()).toBe('Name 4711')
})

it('reaches the last row of a long list while the opening animation still scales the popup', async () => {
  await show(<NamePicker names={Array.from({ length: 300 }, (_, at) => `Name ${at}`)} onPick={() => {}} />)
  await openByKeyboard()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  // Holds the list at 95 percent of its size, as in the middle of the animation. Its measured
  // rectangles are then smaller than its layout sizes, and scrolling to the end must still draw
  // the last row.
  page.getByRole('listbox').element().setAttribute('style', 'scale: 0.95')
  await userEvent.keyboard('{ArrowUp}')
  expect(marked()).toBe('Name 299')
})

it('mounts a popup with its first use, which no link around it follows', async () => {
  const mounted = vi.fn()
  const follow = vi.fn()
  await show(
    <a href="#issue" onClick={follow}>
      <DeferredPopup trigger="Priority">
        {(open, setOpen) => {
          // Counts the calls of the render function, which may not run before the click; hovering
          // is not enough.
          mounted()
          return (
            <PropertyPicker open={open} onOpenChange={setOpen} trigger="Priority">
              <PickerItem onClick={() => setOpen(false)}>High</PickerItem>
            </PropertyPicker>
          )
        }}
      </DeferredPopup>
    </a>,
  )
  const button = page.getByRole('button', { name: 'Priority' })
  await button.hover()
  expect(mounted).not.toHaveBeenCalled()
  await button.click()
  await expect.element(page.getByRole('option', { name: 'High' })).toBeVisible()
  await page.getByRole('option', { name: 'High' }).click()
  await expect.element(page.getByRole('option')).not.toBeInTheDocument()
  // React events bubble along the component tree, even out of a portal. Without being stopped, the
  // clicks on the trigger and the option would therefore reach the link.
  expect(follow).not.toHaveBeenCalled()
  // The locator searches anew by name, so it finds whichever button is the trigger now.
  await expect.element(button).toHaveFocus()
})
