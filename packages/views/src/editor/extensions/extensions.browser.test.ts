import { getSchema } from '@tiptap/core'
import { expect, it } from 'vitest'
import { createMarkdownSchemaExtensions } from '../schema/extensions.ts'
import { mountEditor } from '../testing/mount-editor.ts'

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
