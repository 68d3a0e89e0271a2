import { Extension, type AnyExtension } from '@tiptap/core'
import { Fragment, type Node, type Schema, type Slice } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { writeMarkdown } from '../../schema/write.ts'

/** Returns the text block that contains the whole selection, if there is one. */
function innerTextblock({ content, openStart, openEnd }: Slice): Node | undefined {
  let [inner, depth] = [content, 0]
  while (inner.childCount === 1 && depth < Math.min(openStart, openEnd)) {
    const only = inner.firstChild!
    if (only.isTextblock) return only
    inner = only.content
    depth += 1
  }
  return undefined
}

function documentOf({ nodes, topNodeType }: Schema, content: Fragment): Node {
  const isPartOfTable = content.firstChild?.type.name === 'tableRow'
  return topNodeType.create(null, isPartOfTable ? nodes['table']!.create(null, content) : content)
}

function markdownOf(schema: Schema, slice: Slice): string {
  // Part of a list item, heading or code block is copied as text, without the block's Markdown.
  const textblock = innerTextblock(slice)
  if (textblock?.type.spec.code) return textblock.textContent
  const content = textblock ? Fragment.from(schema.nodes['paragraph']!.create(null, textblock.content)) : slice.content
  const markdown = writeMarkdown(documentOf(schema, content))
  return markdown.replace(/!\[(?:\\.|[^\]\\])*\]\(<?blob:[^)]*\)/g, '').replace(/\n+$/, '')
}

/** Copies the selection as Markdown, for plain-text fields and other applications. */
export const createMarkdownCopyExtension = (): AnyExtension =>
  Extension.create({
    name: 'markdownCopy',
    addProseMirrorPlugins: () => [
      new Plugin({
        key: new PluginKey('markdownCopy'),
        props: {
          clipboardTextSerializer: (slice, { state }) => {
            try {
              return markdownOf(state.schema, slice)
            } catch {
              return slice.content.textBetween(0, slice.content.size, '\n\n')
            }
          },
        },
      }),
    ],
  })
