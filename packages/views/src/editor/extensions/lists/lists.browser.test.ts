/*
 * Mounts an editor from Markdown, places the selection by searching for text, sends keys or
 * clicks, and compares the Markdown that comes back. The first table covers how Enter, Tab,
 * Shift-Tab and Backspace split, nest, leave and rejoin lists. The later tests check what Markdown
 * alone can't show: where the focus and the caret end up, how many steps undo takes, and whether
 * the host hears of a repair.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { mountEditor } from '../../testing/mount-editor.ts'
import { pressKey, selectText, typeText } from '../../testing/type-into.ts'
import { repairEmptyListItems } from './repair-empty-list-items.ts'

// Each row holds a name, the stored text, the text to select, the keys and the expected Markdown.
// With one text the caret goes behind it; with two, the selection runs from the first to the last.
// In "a split list goes on counting", the second Enter lifts the empty item out of a list that
// starts at 3. Two items stay in front, so the rest starts at 3 + 2 = 5.
it.each([
  ['a second Enter leaves the list', '- a', ['a'], ['Enter', 'Enter', 'b'], '- a\n\nb'],
  ['Enter in an empty nested item moves it out', '- a\n   - b', ['b'], ['Enter', 'Enter', 'c'], '- a\n   - b\n- c'],
  [
    'Enter in code stays in it',
    '- a\n\n   ```\n   b\n   ```',
    ['b'],
    ['Enter', 'c'],
    '- a\n\n   ```\n   b\n   c\n   ```',
  ],
  ['Enter replaces text selected across items', '- xa\n- by\n- c', ['a', 'b'], ['Enter', 'N'], '- x\n- Ny\n- c'],
  [
    'Enter in a quote stays in it, and a second one leaves it but not the item',
    '- z\n\n   > a\n- c',
    ['a'],
    ['Enter', 'Enter', 'b'],
    '- z\n\n   > a\n\n   b\n- c',
  ],
  [
    'Enter after a heading stays in its item',
    '- z\n\n   # a\n- c',
    ['a'],
    ['Enter', 'b'],
    '- z\n\n   # a\n\n   b\n- c',
  ],
  [
    'Enter in an empty paragraph at the end of an item takes only that out',
    '- z\n\n   > a\n- c',
    ['a'],
    ['Enter', 'Enter', 'Enter', 'b'],
    '- z\n\n   > a\n\nb\n\n- c',
  ],
  [
    'a list is whole again when what parted it goes',
    '3. a\n4. b\n5. c',
    ['b'],
    ['Enter', 'Enter', 'Backspace'],
    '3. a\n4. b\n5. c',
  ],
  ['tasks are one list again too', '- [ ] a\n- [x] b', ['a'], ['Enter', 'Enter', 'Backspace'], '- [ ] a\n- [x] b'],
  [
    'a line between two lists that becomes an item joins them',
    '- a\n- c',
    ['a'],
    ['Enter', 'Enter', '-', ' ', 'b'],
    '- a\n- b\n- c',
  ],
  [
    'a split list goes on counting',
    '3. a\n4. b\n5. c\n6. d',
    ['b'],
    ['Enter', 'Enter', 'x'],
    '3. a\n4. b\n\nx\n\n5. c\n6. d',
  ],
  ['an item taken out leaves no gap in the numbers', '1. a\n2. b\n3. c', ['b'], ['Shift-Tab'], '1. a\n\nb\n\n2. c'],
  ['a first item taken out changes no number', '5. a\n6. b', ['a'], ['Shift-Tab'], 'a\n\n5. b'],
  [
    'a line in a split list that becomes an item joins its parts',
    '1. a\n2. c\n3. d',
    ['a'],
    ['Enter', 'Enter', '2', '.', ' ', 'b'],
    '1. a\n2. b\n3. c\n4. d',
  ],
  [
    'items moved out of a nested list start their own list',
    '1. a\n   1. b\n   2. c\n   3. d',
    ['c'],
    ['Shift-Tab'],
    '1. a\n   1. b\n2. c\n   1. d',
  ],
  ['lists that were stored in a row stay apart', '- a\n\n* b', ['a'], ['x', 'Enter', 'y'], '- ax\n- y\n\n* b'],
  ['Backspace in the line after a list goes back into it', '- a', ['a'], ['Enter', 'Enter', 'Backspace', 'b'], '- ab'],
  ['Tab nests all but the first of a list', '- a\n- b\n- c', ['a', 'c'], ['Tab'], '- a\n   - b\n   - c'],
  ['Tab nests an item', '1. a\n2. b', ['b'], ['Tab'], '1. a\n   1. b'],
  ['Tab in a first item moves nothing', '- a\n- b', ['a'], ['Tab'], '- a\n- b'],
  ['Tab moves the bullets within a task only', '- [ ] a\n- [ ] b\n   - c', ['c'], ['Tab'], '- [ ] a\n- [ ] b\n   - c'],
  ['Tab nests a task', '- [x] a\n- [ ] b', ['b'], ['Tab'], '- [x] a\n   - [ ] b'],
  ['Shift-Tab moves an item out', '- a\n   - b', ['b'], ['Shift-Tab'], '- a\n- b'],
  ['Shift-Tab ends the list', '- a\n- b', ['b'], ['Shift-Tab'], '- a\n\nb'],
])('%s', (_, text, [first, last], keys, expected) => {
  const { editor, markdown } = mountEditor(text)
  selectText(editor, first!, last)
  for (const key of keys) {
    // Single characters are typed as text, so that "-" and a space can turn a line into an item.
    // Longer names are pressed as keys.
    if (key.length === 1) typeText(editor, key)
    else pressKey(editor, key)
  }
  expect(markdown()).toBe(expected)
})

it.each(['- a', '1. a', '- [ ] a\n- [x] b', '- a\n   - b'])(
  'moves the focus out of the text with Tab in the line after %j',
  async (list) => {
    const { editor, element, markdown } = mountEditor(`${list}\n\nc`)
    // Gives Tab a target behind the text.
    const next = document.createElement('button')
    element.append(next)
    selectText(editor, 'c')
    editor.commands.setTextSelection(editor.state.selection.$from.start())
    editor.view.focus()
    // The focus moves by the browser's own handling of Tab, which takes place only if no shortcut
    // in the editor claims the key.
    await userEvent.keyboard('{Tab}')
    expect(document.activeElement).toBe(next)
    // Tab must not have pulled the line into the list either.
    expect(markdown()).toBe(`${list}\n\nc`)
  },
)

// The caret is between two task lists, so the test fails if the browser counts from the start of
// the editor instead of from the caret.
it('moves the focus with Tab to the checkbox below the caret, not to the one above', async () => {
  const { editor, element } = mountEditor('- [ ] a\n\nb\n\n- [ ] c')
  selectText(editor, 'b')
  editor.view.focus()
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(page.elementLocator(element).getByRole('checkbox', { name: 'c' }).element())
})

// The name comes from the first child of the item only, with a mention read as its label. So the
// first task is "Ask Ada", without the nested "b".
it('ticks a task at its checkbox, which is named after the task, and leaves the focus where it was', async () => {
  const { editor, element, markdown } = mountEditor('- [ ] Ask [@Ada](mention://member/u1)\n   - [ ] b\n- [x] c')
  selectText(editor, 'c')
  await userEvent.click(page.elementLocator(element).getByRole('checkbox', { name: 'b', exact: true }))
  // The editor has not been focused yet, so the body still has the focus if the checkbox didn't
  // take it.
  expect(document.activeElement).toBe(document.body)
  // Unticks "b" again, which is why it is open in the Markdown below.
  editor.commands.undo()
  editor.view.focus()
  await userEvent.click(page.elementLocator(element).getByRole('checkbox', { name: 'Ask Ada', exact: true }))
  // Lands behind "c", which shows that the click moved neither the focus nor the caret.
  await userEvent.keyboard('d')
  expect(markdown()).toBe('- [x] Ask [@Ada](mention://member/u1)\n   - [ ] b\n- [x] cd')
  // One undo takes back the typed "d", the other the tick. Only "c" is still checked then, and
  // counting the inputs shows that the rendered checkboxes follow undo too.
  editor.commands.undo()
  editor.commands.undo()
  expect(element.querySelectorAll('input:checked')).toHaveLength(1)
})

it('nests several items in one step back', () => {
  const { editor, markdown } = mountEditor('- a\n- b\n- c')
  selectText(editor, 'a', 'c')
  pressKey(editor, 'Tab')
  // The selection starts with the first item, which can't be nested, so "b" and "c" go into "a".
  // That happens in one transaction, and a single undo must restore all of it.
  editor.commands.undo()
  expect(markdown()).toBe('- a\n- b\n- c')
})

// The item leaves its list, which is split around it. In the numbered row the rest starts at 1 + 1
// + 1 = 3: the old start, the index of "b", and one for the task. In the last row the paragraph's
// parent is a quote and not the item, so the task list is made inside the quote.
it.each([
  ['- a\n- b\n- c', '[x] ', '- a\n- [x] b\n- c'],
  ['- a\n- b', '[] ', '- a\n- [ ] b'],
  ['1. a\n2. b\n3. c', '[ ] ', '1. a\n\n- [ ] b\n\n3. c'],
  ['- a\n- > b', '[ ] ', '- a\n- > - [ ] b'],
])('makes a task of an item in %j when "%s" is typed', (text, typed, expected) => {
  const { editor, markdown } = mountEditor(text)
  selectText(editor, 'b')
  // The rule only matches brackets at the very start of the text before the caret.
  editor.commands.setTextSelection(editor.state.selection.$from.start())
  typeText(editor, typed)
  expect(markdown()).toBe(expected)
  expect(editor.state.selection.$from.parent.textContent).toContain('b')
})

it('turns a task back into its item with Backspace, and goes on writing there', () => {
  const { editor, markdown } = mountEditor('1. a\n2. b\n3. c')
  selectText(editor, 'b')
  editor.commands.setTextSelection(editor.state.selection.$from.start())
  typeText(editor, '[x] ')
  // Directly after an input rule, Backspace undoes the rule and leaves the typed characters as
  // plain text.
  pressKey(editor, 'Backspace')
  typeText(editor, 'Zed ')
  expect(markdown()).toBe('1. a\n2. [x] Zed b\n3. c')
})

it('gives an item without a paragraph one, unseen by undo and by the host', () => {
  const { editor } = mountEditor('a')
  expect(repairEmptyListItems(editor)).toBe(false)
  const item = { type: 'taskItem', attrs: { checked: true } }
  const { schema } = editor
  // Building a node from JSON doesn't check its content, so an item without a paragraph is
  // possible here.
  const broken = schema.nodeFromJSON({ type: 'taskList', content: [item] })
  editor.view.dispatch(editor.state.tr.replaceWith(0, editor.state.doc.content.size, broken))
  let updates = 0
  // Listens only from here on, so that the replacement above isn't counted.
  editor.on('update', () => updates++)
  expect(repairEmptyListItems(editor)).toBe(true)
  expect(editor.getJSON().content[0]!.content).toEqual([{ ...item, content: [{ type: 'paragraph' }] }])
  expect(editor.state.selection.$from.parent.type.name).toBe('paragraph')
  expect(updates).toBe(0)
})
