import type { NodeViewRenderer } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import { expect, it, vi } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { pressKey, selectText, typeText } from '../../testing/type-into.ts'
import { CodeBlockExtension } from './code-block.ts'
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

it('takes a language with signs in its name', () => {
  const { editor, markdown } = mountEditor('')
  typeText(editor, '```c++ a')
  expect(markdown()).toBe('```c++\na\n```')
})

it('indents code by Tab instead of leaving the text', () => {
  const { editor, markdown } = mountEditor('- a\n\n   ```\n   b\n   c\n   d\n   ```')
  selectText(editor, 'b')
  pressKey(editor, 'Tab')
  expect(markdown()).toBe('- a\n\n   ```\n   b  \n   c\n   d\n   ```')
  selectText(editor, 'b', 'c')
  pressKey(editor, 'Tab')
  pressKey(editor, 'Tab')
  pressKey(editor, 'Shift-Tab')
  expect(markdown()).toBe('- a\n\n   ```\n     b  \n     c\n   d\n   ```')
  selectText(editor, 'c')
  pressKey(editor, 'Shift-Tab')
  pressKey(editor, 'Shift-Tab')
  expect(markdown()).toBe('- a\n\n   ```\n     b  \n   c\n   d\n   ```')
})

/** A node view that shows a preview instead of the code until the source is requested. */
const DrawnBlock: NodeViewRenderer = ({ editor, getPos }) => {
  const dom = document.createElement('div')
  const frame = dom.appendChild(document.createElement('div'))
  const contentDOM = frame.appendChild(document.createElement('pre'))
  const show = (view: 'preview' | 'source') => {
    frame.dataset['dynamicBlockView'] = view
    contentDOM.hidden = view === 'preview'
  }
  show('preview')
  editor.on('transaction', ({ transaction }) => {
    if (dom.isConnected && transaction.getMeta(OPEN_BLOCK_SOURCE_META) === getPos()) show('source')
  })
  return { dom, contentDOM, ignoreMutation: ({ type }) => type === 'attributes' }
}

function mountDrawn(markdown: string, caret: number) {
  const mounted = mountEditor(markdown, {}, CodeBlockExtension.extend({ addNodeView: () => DrawnBlock }))
  mounted.editor.view.focus()
  mounted.editor.commands.setTextSelection(caret)
  return {
    ...mounted,
    isSelected: () => mounted.editor.state.selection instanceof NodeSelection,
    views: () =>
      Array.from(
        mounted.element.querySelectorAll<HTMLElement>('[data-dynamic-block-view]'),
        ({ dataset }) => dataset['dynamicBlockView'],
      ),
  }
}

const diagram = '```mermaid\nb\n```'

it.each([
  { key: 'ArrowDown', at: 'the line above', text: `a\n\n${diagram}\n\nc`, caret: 1, selects: true },
  { key: 'ArrowDown', at: 'two lines above', text: `a\nz\n\n${diagram}\n\nc`, caret: 1, selects: false },
  { key: 'ArrowUp', at: 'the line below', text: `a\n\n${diagram}\n\nc`, caret: 8, selects: true },
  { key: 'Delete', at: 'the end above', text: `a\n\n${diagram}\n\nc`, caret: 2, selects: true },
  { key: 'Backspace', at: 'the start below', text: `a\n\n${diagram}\n\nc`, caret: 7, selects: true },
  { key: 'ArrowDown', at: 'the line above other code', text: 'a\n\n```js\nb\n```\n\nc', caret: 1, selects: false },
])('$key from $at a drawn diagram selects it as a whole: $selects', ({ key, text, caret, selects }) => {
  const { editor, markdown, isSelected } = mountDrawn(text, caret)
  pressKey(editor, key)
  expect([isSelected(), markdown()]).toEqual([selects, text])
})

it.each([
  { at: 'an empty paragraph takes it away', after: '&nbsp;\n\nc', caret: 4, selects: true },
  { at: 'an item ends the list', after: '- c', caret: 6, selects: false },
])('Backspace after a drawn diagram in $at', ({ after, caret, selects }) => {
  const { editor, markdown, isSelected } = mountDrawn(`${diagram}\n\n${after}`, caret)
  pressKey(editor, 'Backspace')
  expect([isSelected(), markdown()]).toEqual([selects, `${diagram}\n\nc`])
})

it('opens the source of the selected diagram alone by Enter, which the arrows then enter like any code', () => {
  const { editor, markdown, isSelected, views } = mountDrawn(`a\n\n${diagram}\n\n${diagram}`, 1)
  pressKey(editor, 'ArrowDown')
  pressKey(editor, 'Enter')
  typeText(editor, 'x')
  expect(views()).toEqual(['source', 'preview'])
  expect(markdown()).toBe(`a\n\n\`\`\`mermaid\nxb\n\`\`\`\n\n${diagram}`)
  editor.commands.setTextSelection(1)
  pressKey(editor, 'ArrowDown')
  expect(isSelected()).toBe(false)
})
