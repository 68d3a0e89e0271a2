import { Fragment, Slice, type Node, type Schema } from '@tiptap/pm/model'

/** Converts a text without interpreting it. An empty line starts a new paragraph. */
export function textSlice(schema: Schema, text: string): Slice {
  const paragraphs = text
    .replace(/\r\n?/g, '\n')
    .replace(/\n+$/, '')
    .split('\n\n')
    .map((lines) => {
      const content = lines
        .split('\n')
        .flatMap((line, index): Node[] => [
          ...(index > 0 ? [schema.nodes['hardBreak']!.create()] : []),
          ...(line ? [schema.text(line)] : []),
        ])
      return schema.nodes['paragraph']!.create(null, content)
    })
  return new Slice(Fragment.from(paragraphs), 1, 1)
}
