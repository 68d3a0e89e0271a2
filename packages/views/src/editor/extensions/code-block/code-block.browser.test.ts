import { NodeSelection } from '@tiptap/pm/state'
import { expect, it, vi } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { pressKey, selectText, typeText } from '../../testing/type-into.ts'
import { OPEN_BLOCK_SOURCE_META } from './previewed-block.ts'

const colours = (element: HTMLElement) =>
  Array.from(element.querySelectorAll('pre [class*="hljs-"]'), ({ textContent }) => textContent)

it('colours code in languages that it knows, also after edits around it', () => {
  const { editor, element } = mountEditor('a\n\n```js\nconst x = 1\n```\n\n```\nconst y\n```\n\n```none\nconst z\n```')
  expect(colours(element)).toEqual(['const', '1'])
  selectText(editor, 'a')
  typeText(editor, 'b')
  pressKey(editor, 'Enter')
  expect(colours(element)).toEqual(['const', '1'])
  selectText(editor, 'x = 1')
  typeText(editor, '2 // c')
  expect(colours(element)).toEqual(['const', '12', '// c'])
})

it('leaves the colours of a block untouched when others change', () => {
  const { editor, element } = mountEditor('```js\nconst x\n```\n\n```js\nlet y\n```')
  const keyword = element.querySelector('[class*="hljs-"]')
  selectText(editor, 'let y')
  typeText(editor, ' = 1')
  expect(colours(element)).toEqual(['const', 'let', '1'])
  expect(element.querySelector('[class*="hljs-"]')).toBe(keyword)
})

it('colours the end of a long text when there is time, also if it changed meanwhile', async () => {
  const count = 500
  const { editor, element } = mountEditor('```js\nlet y\n```\n\n'.repeat(count))
  const before = colours(element).length
  expect(before).toBeGreaterThan(0)
  expect(before).toBeLessThan(count)
  editor.commands.insertContentAt(editor.state.doc.content.size - 1, ' = 1')
  editor.commands.insertContentAt(0, '<p>a</p>')
  await vi.waitFor(() => expect(colours(element)).toHaveLength(count + 1))
  expect(element.querySelectorAll('pre [class*="hljs-"] [class*="hljs-"]')).toHaveLength(0)
})

/** A text whose diagram is drawn, as its node view would show it. */
function mountWithPreview(markdown: string) {
  const mounted = mountEditor(markdown)
  for (const block of mounted.element.querySelectorAll<HTMLElement>('pre'))
    block.dataset['dynamicBlockView'] = 'preview'
  return mounted
}

it.each([
  ['ArrowDown', 'a', 'a\n\n```mermaid\nb\n```\n\nc'],
  ['Delete', 'a', 'a\n\n```mermaid\nb\n```\n\nc'],
  ['ArrowUp', 'c', 'a\n\n```mermaid\nb\n```\n\nc'],
])('%s beside a drawn diagram selects it as a whole', (key, beside, markdown) => {
  const mounted = mountWithPreview(markdown)
  selectText(mounted.editor, beside)
  mounted.editor.view.focus()
  expect(pressKey(mounted.editor, key)).toBe(true)
  expect((mounted.editor.state.selection as NodeSelection).node?.type.name).toBe('codeBlock')
  expect(mounted.markdown()).toBe(markdown)
})

it('Backspace in an empty paragraph after a drawn diagram takes the paragraph away, and Enter opens the code', () => {
  const { editor, markdown } = mountWithPreview('```html\nb\n```\n\n&nbsp;\n\nc')
  editor.commands.setTextSelection(4)
  expect(pressKey(editor, 'Backspace')).toBe(true)
  expect(markdown()).toBe('```html\nb\n```\n\nc')
  expect(editor.state.selection).toBeInstanceOf(NodeSelection)
  const opened: unknown[] = []
  editor.on('transaction', ({ transaction }) => opened.push(transaction.getMeta(OPEN_BLOCK_SOURCE_META)))
  expect(pressKey(editor, 'Enter')).toBe(true)
  expect(opened[0]).toBe(0)
  expect(editor.state.selection.from).toBe(1)
})
