import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountEditor } from '../../testing/mount-editor.ts'
import { selectText } from '../../testing/type-into.ts'
import { toggleQuote } from './toggle-quote.ts'

const cases = [
  ['quotes a paragraph', 'hello', '> hello'],
  ['turns a list item into a quote', '- a\n- hello', '- a\n\n> hello'],
  ['takes a whole list out of its quote', '> - a\n> - hello', '- a\n- hello'],
  ['takes one of several paragraphs out', '> a\n>\n> hello', '> a\n\nhello'],
  ['leaves table cells alone', '| a |\n| --- |\n| hello |', '| a |\n| --- |\n| hello |'],
] as const

it.each(cases)('%s', (_, text, expected) => {
  const { editor, markdown } = mountEditor(text)
  selectText(editor, 'hello', 'hello')
  toggleQuote(editor)
  expect(markdown()).toBe(expected)
})

it.each(cases)('%s by its shortcut', async (_, text, expected) => {
  const { editor, markdown } = mountEditor(text)
  selectText(editor, 'hello')
  editor.view.focus()
  await userEvent.keyboard('{Control>}{Shift>}B{/Shift}{/Control}')
  expect(markdown()).toBe(expected)
})
