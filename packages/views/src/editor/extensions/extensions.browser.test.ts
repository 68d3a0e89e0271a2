import { getSchema, type Editor } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'
import { expect, it, onTestFinished } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Awareness } from 'y-protocols/awareness'
import { createDocumentCodec } from '../schema/create-document-codec.ts'
import { createMarkdownSchemaExtensions } from '../schema/extensions.ts'
import { mountEditor } from '../testing/mount-editor.ts'
import { pressKey, selectText, typeText } from '../testing/type-into.ts'
import { duplicateBlock } from './block-menu/block-actions.ts'

it('holds exactly the nodes, marks and attributes that the codec and the shared documents know', () => {
  const describeSchema = (schema: ReturnType<typeof getSchema>) => ({
    nodes: Object.entries(schema.nodes).map(([name, { spec }]) => [name, spec.content, spec.group, spec.attrs]),
    marks: Object.entries(schema.marks).map(([name, { spec }]) => [name, spec.excludes, spec.attrs]),
  })
  expect(describeSchema(mountEditor('').editor.schema)).toEqual(
    describeSchema(getSchema(createMarkdownSchemaExtensions())),
  )
})

it('starts with a text and gives it back after typing', () => {
  const { editor, markdown } = mountEditor('Hello')
  editor.commands.insertContentAt(editor.state.doc.content.size - 1, ' world')
  expect(markdown()).toBe('Hello world')
})

it('turns the heading at the start of a text into a paragraph by Backspace', () => {
  const { editor, markdown } = mountEditor('# One\n\n# Two')
  selectText(editor, 'One')
  expect(pressKey(editor, 'Backspace')).toBe(false)
  editor.commands.setTextSelection(1)
  pressKey(editor, 'Backspace')
  expect(markdown()).toBe('One\n\n# Two')
})

it.each([
  { key: 'Backspace', caret: 'Below', becomes: 'Above\n\n| a | b |\n| --- | --- |\n| c | dS |\n\nBelow' },
  { key: 'Delete', caret: 'Above', becomes: 'Above\n\n| Sa | b |\n| --- | --- |\n| c | d |\n\nBelow' },
])('moves the caret from "$caret" into the table by $key', ({ key, caret, becomes }) => {
  const { editor, markdown } = mountEditor('Above\n\n| a | b |\n| --- | --- |\n| c | d |\n\nBelow')
  selectText(editor, caret)
  if (key === 'Backspace') editor.commands.setTextSelection(editor.state.selection.from - caret.length)
  pressKey(editor, key)
  typeText(editor, 'S')
  expect(markdown()).toBe(becomes)
})

it.each<[string, string, (editor: Editor) => void, string]>([
  [
    'the image below a deleted one',
    'a\n\n![b](/b.png)\n\n![c](/c.png)',
    (editor) => {
      editor.commands.setNodeSelection(3)
      editor.commands.deleteSelection()
    },
    'ad\n\n![c](/c.png)',
  ],
  [
    'an image that was typed as Markdown',
    'a',
    (editor) => typeText(editor, ' ![c](https://team.example/c.png) '),
    'a\n\n![c](https://team.example/c.png)\n\nd',
  ],
  [
    'an image that was pasted into an empty line',
    '',
    (editor) => editor.view.pasteHTML('<img src="/c.png" alt="c">'),
    '![c](/c.png)\n\nd',
  ],
  [
    'a duplicated diagram',
    '```mermaid\nb\n```\n\nc',
    (editor) => duplicateBlock(editor, { pos: 0, node: editor.state.doc.firstChild! }),
    '```mermaid\nb\n```\n\n```mermaid\nb\n```\n\ndc',
  ],
  [
    'dropped words',
    'ac',
    ({ state, view }) => {
      const drop = state.tr.insertText('b', 2).setMeta('uiEvent', 'drop')
      view.dispatch(drop.setSelection(TextSelection.create(drop.doc, 2, 3)))
    },
    'abdc',
  ],
])('keeps %s when typing goes on', (_what, text, change, result) => {
  const { editor, markdown } = mountEditor(text)
  editor.commands.setTextSelection(2)
  change(editor)
  typeText(editor, 'd')
  expect(markdown()).toBe(result)
})

it('begins the line below inline code without code', () => {
  const { editor, markdown } = mountEditor('Run `npm test`')
  selectText(editor, 'npm test')
  pressKey(editor, 'Enter')
  typeText(editor, 'and wait')
  expect(markdown()).toBe('Run `npm test`\n\nand wait')
})

it.each([
  ['a heading', '# a', ['Enter']],
  ['a list', '- a', ['Enter', 'Enter']],
  ['a quote', '> a', ['Enter', 'Enter']],
  ['code', '``` a', ['Enter', 'Enter', 'Enter']],
])('leaves no empty line below what is typed after %s', (_, typed, keys) => {
  const { editor } = mountEditor('')
  typeText(editor, typed)
  for (const key of keys) pressKey(editor, key)
  typeText(editor, 'b')
  const after = editor.getJSON()
  expect(after.content).toHaveLength(2)
  while (editor.can().undo()) editor.commands.undo()
  expect(editor.getText()).toBe('')
  while (editor.can().redo()) editor.commands.redo()
  expect(editor.getJSON()).toEqual(after)
})

it.each(['own', 'shared'])('undoes a quick paste or deleted word alone in a text that is %s', async (kind) => {
  const document = createDocumentCodec().createYDoc('')
  const awareness = new Awareness(document)
  onTestFinished(() => awareness.destroy())
  const user = { id: 'ada', name: 'Ada', color: '#8a3ffc' }
  const { editor } = mountEditor(
    '',
    kind === 'own' ? {} : { collaboration: { document, provider: { awareness }, user } },
  )
  const steps: string[] = []
  const undo = (times: number) => {
    for (let time = 0; time < times; time += 1) {
      editor.commands.undo()
      steps.push(editor.getText())
    }
  }
  editor.commands.focus()
  await expect.poll(() => editor.view.hasFocus()).toBe(true)
  await userEvent.keyboard('It fails with')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', ' this')
  editor.view.dom.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  await userEvent.keyboard(' error{Control>}{Backspace}{/Control}')
  undo(4)
  expect(steps).toEqual(['It fails with this error', 'It fails with this', 'It fails with', ''])
})
