import { getSchema } from '@tiptap/core'
import { expect, it } from 'vitest'
import { createMarkdownSchemaExtensions } from '../schema/extensions.ts'
import { mountEditor } from '../testing/mount-editor.ts'
import { pressKey, selectText } from '../testing/type-into.ts'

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
