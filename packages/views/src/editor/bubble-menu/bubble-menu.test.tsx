/*
 * Drives the editor's selection toolbar in a real browser, with key presses and clicks, and judges
 * it by the Markdown in the text, by the focus and by the toolbar's state attribute. Most tests
 * mount through `write` and start with the caret at the end of the text, so that a Shift+Arrow or
 * Shift+Home selects backwards from there. Opening and closing follow the selection after a delay,
 * so these checks wait, while Markdown is mostly read at once.
 */
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { toast } from 'sonner'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ContentEditor } from '../content-editor.tsx'
import { write } from '../extensions/popup/caret-menu.test-support.tsx'

/**
 * The toolbar is rendered into the body, outside the editor, and doesn't exist before its first
 * use. So this can be null.
 */
const toolbar = () => document.querySelector<HTMLElement>('[data-qv="editor-toolbar"]')
/**
 * Names must match exactly. Otherwise 'Text' would also find 'Create sub-issue from this text',
 * and 'Link' would find 'Remove link'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Once made, the toolbar stays in the document and is only hidden, so its presence doesn't show
 * whether it is open.
 */
const isOpen = () => toolbar()?.dataset['state'] === 'open'
/**
 * The parent issue, which the sub-issue button reads to learn the project.
 */
const getIssue = () => Promise.resolve(makeIssue({ id: 'parent', project_id: 'private' }))

it('stands over selected words, formats them, and goes when they are left', async () => {
  const { handle } = await write({ defaultValue: 'one two' })
  expect(toolbar()).toBeNull()
  await userEvent.keyboard('{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}')
  await vi.waitFor(() => expect(isOpen()).toBe(true))
  const [menu, words] = [toolbar()!.getBoundingClientRect(), getSelection()!.getRangeAt(0).getBoundingClientRect()]
  // Rounded, because layout can give fractions of a pixel.
  expect(Math.round(words.top - menu.bottom)).toBeGreaterThanOrEqual(7)
  expect(Math.abs((menu.left + menu.right) / 2 - (words.left + words.right) / 2)).toBeLessThan(innerWidth / 3)

  await userEvent.click(button('Bold'))
  expect(handle.getMarkdown()).toBe('one **two**')
  await expect.element(button('Bold')).toHaveAttribute('aria-pressed', 'true')
  await userEvent.click(button('Text'))
  await userEvent.click(page.getByRole('menuitemradio', { name: 'Heading 2' }))
  expect(handle.getMarkdown()).toBe('## one **two**')
  await expect.element(button('H2')).toBeVisible()
  // The list took the focus, yet the same word must still be selected afterwards.
  expect(getSelection()!.toString()).toBe('two')
  await userEvent.keyboard('{ArrowRight}')
  await vi.waitFor(() => expect(isOpen()).toBe(false))
})

it('makes, changes and removes links, and selecting other words leaves the address as it was', async () => {
  const { handle } = await write({ defaultValue: 'one two' })
  const selectLast = '{End}{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}'
  await userEvent.keyboard(selectLast)
  await userEvent.click(button('Link'))
  // The address field has the focus as soon as it appears. Enter saves and puts the caret behind
  // the link. If 'two' stayed selected, ' three' would replace it.
  await userEvent.keyboard('team.example{Enter} three')
  expect(handle.getMarkdown()).toBe('one [two](https://team.example) three')
  await userEvent.keyboard('{Control>}{Backspace}{/Control}{Backspace}')
  expect(handle.getMarkdown()).toBe('one [two](https://team.example)')
  // Selects just the last letter of the link. The field must still show the whole link's address,
  // and removing it below must clear all of 'two'.
  await userEvent.keyboard('{End}{Shift>}{ArrowLeft}{/Shift}')
  await userEvent.click(button('Link'))
  await expect.element(page.getByRole('textbox', { name: 'Link address' })).toHaveValue('https://team.example')
  // Escape drops the changed entry without saving it.
  await userEvent.keyboard('/a{Escape}')
  expect(handle.getMarkdown()).toBe('one [two](https://team.example)')
  await userEvent.click(button('Link'))
  await userEvent.click(button('Remove link'))
  expect(handle.getMarkdown()).toBe('one two')
})

it('gives the keys to an open list, so that they replace no selected words', async () => {
  const { handle } = await write({ defaultValue: 'one two' })
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await userEvent.click(button('List'))
  await expect.element(page.getByRole('menu')).toBeVisible()
  // If the 'h' reached the text, it would replace 'one two'.
  await userEvent.keyboard('h{ArrowDown}{Enter}')
  expect(handle.getMarkdown()).toBe('1. one two')
})

it('leaves nothing behind when it goes: no open list, no marked words', async () => {
  await write({ defaultValue: 'one two' })
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await userEvent.click(button('List'))
  await userEvent.keyboard('{Escape}{End}')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await userEvent.click(button('Link'))
  // The link bar paints the selected words with a highlight, since the focus is in its input.
  expect(CSS.highlights.size).toBe(1)
  // A click outside closes the menu. That unmounts the link bar, whose cleanup removes the
  // highlight.
  await userEvent.click(document.body, { position: { x: 1, y: 1 } })
  await expect.poll(() => CSS.highlights.size).toBe(0)
})

it('is used by keyboard alone', async () => {
  const { handle, text } = await write({ defaultValue: 'one' })
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await vi.waitFor(() => expect(isOpen()).toBe(true))
  // Alt+F10 focuses the first button, Bold, and one step to the right is Italic.
  await userEvent.keyboard('{Alt>}{F10}{/Alt}{ArrowRight}{Enter}')
  expect(handle.getMarkdown()).toBe('*one*')
  await expect.element(text).toHaveFocus()
  // The arrows wrap around. From Bold, three steps to the left pass Quote and the task list button
  // and end on List.
  await userEvent.keyboard('{Alt>}{F10}{/Alt}{ArrowLeft}{ArrowLeft}{ArrowLeft}{Enter}')
  await expect.element(page.getByRole('menuitemradio', { name: 'Bulleted list' })).toHaveFocus()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect(handle.getMarkdown()).toBe('1. *one*')
  await expect.element(text).toHaveFocus()
})

it('closes with Escape, and only the next one leaves the text', async () => {
  const { text } = await write({ defaultValue: 'one two' })
  await userEvent.keyboard('{Control>}{Shift>}{ArrowLeft}{/Shift}{/Control}')
  await userEvent.click(button('List'))
  await expect.element(page.getByRole('menu')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  expect(isOpen()).toBe(true)
  // The list is closed now, so this Escape collapses the selection to its end. That is why ' also'
  // follows 'two' instead of replacing it.
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(isOpen()).toBe(false))
  await userEvent.keyboard(' also')
  await expect.element(text).toHaveTextContent('one two also')
  // With the menu closed, its key listener is gone and Escape reaches the editor's own shortcut.
  await userEvent.keyboard('{Escape}')
  await expect.element(text).not.toHaveFocus()
})

// An image, a code block without a host action, a bare caret, and a selection of nothing but a
// space.
it.each(['![a](data:,)', '```\none\n```', 'one', '&#32; '])(
  'is not shown over %j, where it has nothing to do',
  async (text) => {
    const { handle } = await write({ defaultValue: text })
    handle.focusAtAnchor({ block: 0, offset: 3, bias: 0 })
    await userEvent.keyboard(text === 'one' ? '{Home}' : '{Shift>}{Home}{/Shift}')
    // Gives the menu a frame in which it could open. Without the wait, the check would pass before
    // anything had happened.
    await new Promise(requestAnimationFrame)
    expect(isOpen()).toBe(false)
  },
)

it("offers the host's own action, also in code", async () => {
  const onSelect = vi.fn()
  const { handle } = await write({ defaultValue: '```\none\n```', selectionAction: { label: 'Comment', onSelect } })
  handle.focusAtAnchor({ block: 0, offset: 3, bias: 0 })
  await userEvent.keyboard('{Shift>}{Home}{/Shift}')
  await userEvent.click(button('Comment'))
  // In a code block the formatting buttons are left out, so the host's action stands alone.
  expect(toolbar()!.querySelectorAll('button')).toHaveLength(1)
  expect(onSelect).toHaveBeenCalledOnce()
  // The mock returns undefined, not false, so the selection collapses and the menu closes.
  await vi.waitFor(() => expect(isOpen()).toBe(false))
})

it('creates a sub-issue of selected text in the same project, and keeps text that is too long for the title', async () => {
  const told = [vi.spyOn(toast, 'success').mockReturnValue(''), vi.spyOn(toast, 'error').mockReturnValue('')]
  // Each request waits here until the test settles it: the first one fails, the second succeeds.
  const answers: { resolve: (issue: object) => void; reject: (error: Error) => void }[] = []
  const createIssue = vi.fn((_input: object) => new Promise((resolve, reject) => answers.push({ resolve, reject })))
  // After 'a ', the 39 words take 195 UTF-16 units and 'ab' two, which makes 199. The emoji is a
  // pair, units 200 and 201, so a cut at 200 would split it. The expected title ends before it.
  const words = `${'word '.repeat(39)}ab😀 more`
  const { handle } = await write(
    { defaultValue: `a\n\n${words}`, currentIssueId: 'parent' },
    { server: { createIssue, getIssue } },
  )
  await userEvent.keyboard('{Shift>}{Control>}{Home}{/Control}{/Shift}')
  const create = button('Create sub-issue from this text')
  await userEvent.click(create)
  await vi.waitFor(() => expect(createIssue).toHaveBeenCalledOnce())
  const [{ title, description, project_id }] = createIssue.mock.calls[0] as [Record<string, string>]
  expect(project_id).toBe('private')
  expect(title).toBe(`a ${'word '.repeat(39)}ab`)
  // The title joins the paragraphs with a space, while the description keeps the full text and its
  // paragraph break.
  expect(description).toBe(`a\n\n${words}`)
  answers[0]!.reject(new ApiError('Not now', 403, 'Forbidden'))
  await vi.waitFor(() => expect(told[1]).toHaveBeenCalledWith('Not now'))
  // The text is replaced only after success, so a refused request leaves it unchanged.
  expect(handle.getMarkdown()).toBe(`a\n\n${words}`)

  await userEvent.click(create)
  await vi.waitFor(() => expect(createIssue).toHaveBeenCalledTimes(2))
  // Changes the document while the request is pending. The mention must replace the selected text
  // alone.
  handle.insertMarkdownAtEnd('After')
  answers[1]!.resolve(makeIssue({ id: 'new', identifier: 'ABC-7' }))
  await vi.waitFor(() => expect(handle.getMarkdown()).toBe('[ABC-7](mention://issue/new)\n\nAfter'))
  for (const spy of told) spy.mockRestore()
})

// In the second case 'it' replaces the selected 'this' before the answer arrives. The mention then
// goes where 'this' stood, in front of 'it', and the caret stays behind 'it' for the '!'.
it.each([
  ['after', '', 'more', 'Do [ABC-7](mention://issue/new) more'],
  ['before', 'it', '!', 'Do [ABC-7](mention://issue/new) it!'],
])('keeps what is typed %s the sub-issue is made, and its mention', async (_when, early, late, written) => {
  const told = vi.spyOn(toast, 'success').mockReturnValue('')
  const answer = Promise.withResolvers<object>()
  const server = { createIssue: () => answer.promise, getIssue }
  const { handle } = await write({ defaultValue: 'Do this', currentIssueId: 'parent' }, { server })
  await userEvent.keyboard('{Shift>}{ArrowLeft>4/}{/Shift}')
  await userEvent.click(button('Create sub-issue from this text'))
  if (early) await userEvent.keyboard(early)
  answer.resolve(makeIssue({ id: 'new', identifier: 'ABC-7' }))
  // The message comes after the mention is inserted, so `late` is typed into the finished text.
  await vi.waitFor(() => expect(told).toHaveBeenCalled())
  await userEvent.keyboard(late)
  await expect.poll(() => handle.getMarkdown()).toBe(written)
  told.mockRestore()
})

it('leaves the panel beside the text uncovered', async () => {
  await page.viewport(1000, 600)
  await show(
    <div style={{ marginLeft: 300, paddingTop: 100, overflow: 'auto' }}>
      <ContentEditor ariaLabel="Text" defaultValue="one" />
    </div>,
  )
  await page.getByRole('textbox', { name: 'Text' }).click()
  await userEvent.keyboard('{End}{Shift>}{Home}{/Shift}')
  await vi.waitFor(() => expect(isOpen()).toBe(true))
  await vi.waitFor(() => expect(toolbar()!.getBoundingClientRect().left).toBeGreaterThanOrEqual(300))
})

it('works inside a dialog, which stays open', async () => {
  const onOpenChange = vi.fn()
  await show(
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogTitle>New issue</DialogTitle>
        <ContentEditor ariaLabel="Text" defaultValue="one" />
      </DialogContent>
    </Dialog>,
  )
  const text = page.getByRole('textbox', { name: 'Text' })
  await text.click()
  await userEvent.keyboard('{End}{Shift>}{Home}{/Shift}')
  await userEvent.click(button('Bold'))
  await userEvent.click(button('Link'))
  const address = page.getByRole('textbox', { name: 'Link address' })
  await expect.element(address).toHaveFocus()
  await userEvent.keyboard('team.example')
  // Saved with the mouse, so 'one' stays selected and the toolbar remains for the next steps.
  await userEvent.click(button('Save link'))
  await expect.element(page.getByRole('link', { name: 'one' })).toHaveAttribute('href', 'https://team.example')
  await expect.element(text).toHaveFocus()
  await userEvent.click(button('List'))
  await userEvent.click(page.getByRole('menuitemradio', { name: 'Numbered list' }))
  await expect.element(page.getByRole('listitem')).toBeVisible()
  await userEvent.click(button('Text'))
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument()
  await userEvent.click(button('Link'))
  await expect.element(address).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(text).toHaveFocus()
  // The toolbar lies outside the dialog's element, so its clicks and Escape presses could count as
  // leaving the dialog. `open` is fixed here, so the callback is what would reveal an attempt to
  // close.
  expect(onOpenChange).not.toHaveBeenCalled()
})
