import type { NodeViewRenderer } from '@tiptap/core'
import { expect, it } from 'vitest'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText, typeText } from '../../testing/type-into.ts'
import { TableView } from './table-view.ts'
import { createTableExtension } from './table.ts'

const TableWithButton: NodeViewRenderer = (props) => {
  const view = TableView(props)
  const controls = '<div data-rich-table-chrome contenteditable="false"><button>Copy</button></div>'
  view.dom.insertAdjacentHTML('afterbegin', controls)
  return view
}

it("leaves the keys on a table's own controls to them", async () => {
  const table = '| a |\n| --- |\n| b |'
  const { editor, element, markdown } = mountEditor(table, {}, createTableExtension(TableWithButton))
  selectText(editor, 'b')
  const press = (target: Element) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }))
  press(element.querySelector('button')!)
  expect(markdown()).toBe(table)
  press(element.querySelector('td')!)
  expect(markdown()).toBe(`${table}\n|  |`)
})

it("doesn't let the browser drag selected cells, so that others can be selected from there", () => {
  const { editor, element } = mountEditor('| a |\n| --- |\n| b |')
  const drag = () => {
    const event = new DragEvent('dragstart', { bubbles: true, cancelable: true, dataTransfer: new DataTransfer() })
    return element.querySelector('td')!.dispatchEvent(event)
  }
  selectText(editor, 'b', 'b')
  expect(drag()).toBe(true)
  const cell = editor.state.selection.$from.before(-1)
  editor.commands.setCellSelection({ anchorCell: cell, headCell: cell })
  expect(drag()).toBe(false)
})

it('puts cut cells back into their places when they are pasted again', () => {
  const table = '| a | b | c |\n| --- | --- | --- |\n| d | e | f |'
  const { editor, markdown } = mountEditor(table)
  const cellOf = (letter: string) => {
    selectText(editor, letter)
    return editor.state.selection.$from.before(-1)
  }
  const cells = { anchorCell: cellOf('d'), headCell: cellOf('e') }
  editor.commands.setCellSelection(cells)
  const clipboardData = new DataTransfer()
  for (const [type, result] of [
    ['cut', table.replace('d | e', ' | ')],
    ['paste', table],
  ] as const) {
    editor.view.dom.dispatchEvent(new ClipboardEvent(type, { clipboardData, cancelable: true }))
    expect(markdown()).toBe(result)
  }
})

it('takes dashes in a cell as text, and below the table as a rule', () => {
  const { editor, markdown } = mountEditor('| a |\n| --- |\n| b |\n\nc')
  for (const letter of ['b', 'c']) {
    selectText(editor, letter, letter)
    editor.commands.deleteSelection()
    typeText(editor, '---')
  }
  expect(markdown()).toBe('| a |\n| --- |\n| \\--- |\n\n---')
})
