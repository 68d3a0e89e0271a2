/*
 * Checks the title editor in a browser by typing, pasting and moving the focus as a user would.
 * Each test mounts its own editor through `mount`, then compares the text from the editor's handle
 * with what the callbacks received.
 */
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { createRef } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { userEvent } from 'vitest/browser'
import { TitleEditor, type TitleEditorHandle, type TitleEditorProps } from './title-editor.tsx'
import { titleShortcutSubmitAllowed } from './title/title-session.ts'

/**
 * The placeholder is also the accessible name by which the text box is found, so a test that
 * passes another one would not find it.
 */
async function mount(first: TitleEditorProps) {
  const ref = createRef<TitleEditorHandle>()
  const page = await render(<TitleEditor ref={ref} placeholder="Name" {...first} />)
  const surface = page.getByRole('textbox', { name: 'Name' })
  await expect.element(surface).toBeVisible()
  return {
    surface,
    // Reads through the ref, which React clears on unmounting, so this must not be called after
    // `unmount`.
    text: () => ref.current!.getText(),
    focus: () => ref.current!.focus(),
    unmount: page.unmount,
    // These props replace the earlier ones instead of adding to them, so a callback has to be
    // passed again to stay set.
    rerender: (props: TitleEditorProps) => page.rerender(<TitleEditor ref={ref} placeholder="Name" {...props} />),
  }
}

it('holds one line, and Enter ends the writing', async () => {
  const [onSubmit, onBlur, onChange] = [vi.fn(), vi.fn(), vi.fn()]
  const { focus, text } = await mount({ defaultValue: 'Map', onSubmit, onBlur, onChange })
  focus()
  await userEvent.keyboard('s{Shift>}{Enter}{/Shift}')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', ' and\n\n tiles\n')
  document.activeElement!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  // Shift+Enter has added nothing, and the line breaks of the pasted text have become single
  // spaces or disappeared at its end.
  expect(text()).toBe('Maps and tiles')
  expect(onSubmit).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(onBlur).toHaveBeenCalledWith('Maps and tiles'))
  expect(onSubmit).toHaveBeenCalledOnce()
  expect(onChange).toHaveBeenLastCalledWith('Maps and tiles')
})

it('follows the saved title, but never over what is being written', async () => {
  const onChange = vi.fn()
  const { focus, text, rerender } = await mount({ defaultValue: 'One', onChange })
  await rerender({ defaultValue: 'Two', onChange })
  // A title from outside is applied without a call of `onChange`, which would otherwise report it
  // as the user's edit.
  expect([text(), onChange.mock.calls]).toEqual(['Two', []])
  focus()
  await userEvent.keyboard('!')
  // The editor still has the focus here, so "Three" must not replace the typed text.
  await rerender({ defaultValue: 'Three', onChange })
  expect(text()).toBe('Two!')
})

it('brings a required title back when it was emptied', async () => {
  const onBlur = vi.fn()
  const { surface, focus, text } = await mount({ defaultValue: 'One', isRequired: true, onBlur })
  focus()
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}')
  expect(text()).toBe('')
  surface.element().blur()
  // `onBlur` receives the empty title although the editor shows "One" again, so callers have to
  // expect an empty string.
  expect([text(), onBlur.mock.calls]).toEqual(['One', [['']]])
})

it('reports a title that is still being edited when the page is left', async () => {
  const onBlur = vi.fn()
  const { focus, unmount } = await mount({ defaultValue: 'One', onBlur })
  focus()
  await userEvent.keyboard('!')
  await unmount()
  // The comparison with the whole list of calls also ensures that the title isn't reported twice,
  // by losing the focus and by closing.
  expect(onBlur.mock.calls).toEqual([['One!']])
})

it('undoes what was typed or pasted, but not the title that came from elsewhere', async () => {
  const { focus, text, rerender } = await mount({ defaultValue: 'One' })
  await rerender({ defaultValue: 'Two' })
  focus()
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', 'fold')
  document.activeElement!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  // The first undo removes the pasted "fold". The second would bring back "One" if the change from
  // outside were part of the history.
  await userEvent.keyboard('{Control>}zz{/Control}')
  expect(text()).toBe('Two')
})

// Plain Enter already ends the writing in a title, so it doesn't count as a submit shortcut there.
it.each([
  { chord: null, allowed: false },
  { chord: createShortcutChord('Enter'), allowed: false },
  { chord: createShortcutChord('Enter', { primary: true }), allowed: true },
])('lets $chord.key send from a title: $allowed', ({ chord, allowed }) => {
  expect(titleShortcutSubmitAllowed(chord)).toBe(allowed)
})
