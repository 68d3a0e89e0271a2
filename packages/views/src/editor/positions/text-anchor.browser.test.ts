import { expect, it } from 'vitest'
import { mountEditor } from '../testing/mount-editor.ts'
import { selectText } from '../testing/type-into.ts'
import { caretNear } from './caret-near.ts'
import { insertDictation, posFromAnchor } from './text-anchor.ts'

it.each([
  ['before a character', { block: 1, offset: 2, bias: 1 }, 'de |f'],
  ['after the one before it', { block: 1, offset: 2, bias: 0 }, 'de| f'],
  ['at the start', { block: 1, offset: 0, bias: 0 }, '|de f'],
  ['after the last character', { block: 1, offset: 3, bias: 1 }, 'de f|'],
  ['in a text that became shorter', { block: 1, offset: 9, bias: 1 }, 'de f|'],
  ['in nested blocks', { block: 2, offset: 1, bias: 1 }, '|h'],
  ['past the last block', { block: 9, offset: 0, bias: 1 }, '|'],
])('finds the place %s', (_, anchor, expected) => {
  const { doc } = mountEditor('abc\n\nde f\n\n- g\n- h').editor.state
  const $place = doc.resolve(posFromAnchor(doc, anchor))
  const text = $place.parent.isTextblock ? $place.parent.textContent : ''
  expect(`${text.slice(0, $place.parentOffset)}|${text.slice($place.parentOffset)}`.slice(0, 5)).toBe(expected)
})

it.each([
  ['- g', 'g|'],
  ['> g', 'g|'],
  ['| g |\n| - |', '|'],
])('takes the empty paragraph below "%s" for the end only if somebody would write there', (markdown, expected) => {
  const { editor } = mountEditor(markdown)
  editor.commands.insertContentAt(editor.state.doc.content.size, { type: 'paragraph' })
  const { doc } = editor.state
  const { $from } = caretNear(doc, posFromAnchor(doc, { block: Infinity, offset: 0, bias: 0 }))
  expect(`${$from.parent.textContent}|`).toBe(expected)
})

it.each([
  ['one word', 'a b', 'one', undefined, 'a one b'],
  ['several lines', 'a b', ' one \n two\n', undefined, 'a one two b'],
  ['over a selection', 'a b', 'one', 'a', 'one b'],
  ['after Chinese', 'a重要 b', 'one', undefined, 'a one重要 b'],
  ['markup', 'a b', '*one*', undefined, 'a \\*one\\* b'],
])('puts spoken text into the text: %s', (_, text, spoken, selected, expected) => {
  const { editor, markdown } = mountEditor(text)
  selectText(editor, 'a', selected)
  insertDictation(editor, spoken, true)
  expect(markdown()).toBe(expected)
  const { $from } = editor.state.selection
  expect($from.parent.textBetween(0, $from.parentOffset)).toMatch(/(one|two|\*)$/)
})

it('puts spoken text at the end of a text that was never clicked', () => {
  const { editor, markdown } = mountEditor('a\n\nb')
  insertDictation(editor, 'one', false)
  expect(markdown()).toBe('a\n\nb one')
})
