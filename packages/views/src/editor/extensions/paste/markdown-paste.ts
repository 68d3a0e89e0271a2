import { Extension, type AnyExtension } from '@tiptap/core'
import { Node, Slice } from '@tiptap/pm/model'
import { Plugin, PluginKey, type EditorState, type Transaction } from '@tiptap/pm/state'
import { parseMarkdownChunked } from '../../schema/parse-markdown-chunked.ts'
import { classifyPaste, escapeRawHtmlTagsOutsideCode, isFromEditor } from './classify-paste.ts'
import { repairOrderedListsInFragment } from './repair-ordered-lists.ts'
import { textSlice } from './text-slice.ts'

function insertLiterally({ tr, schema, selection }: EditorState, text: string): Transaction {
  if (selection.$from.parent.type.spec.code) return tr.insertText(text.replace(/\r\n?/g, '\n'))
  return text.includes('\n') ? tr.replaceSelection(textSlice(schema, text)) : tr.insertText(text)
}

function insertMarkdown(state: EditorState, text: string): Transaction {
  const { content, childCount, firstChild, textContent } = Node.fromJSON(
    state.schema,
    parseMarkdownChunked(escapeRawHtmlTagsOutsideCode(text)),
  )
  const isLine = childCount === 1 && firstChild!.type.name === 'paragraph'
  if (childCount === 0 || (isLine && firstChild!.childCount === 0)) return insertLiterally(state, text)
  // Words without a format of their own take that of the words around them, with the spaces at their ends.
  if (isLine && textContent === text.trim() && firstChild!.firstChild!.marks.length === 0)
    return state.tr.insertText(text)
  // A table stays whole: its first cell would not merge with the line that it is pasted into, and leave that line empty above it.
  return state.tr.replaceSelection(Slice.maxOpen(content, false))
}

/** Lists that the clipboard's HTML holds in pieces, in one piece again. Nothing when they are whole. */
function insertRepaired({ tr }: EditorState, { content, openStart, openEnd }: Slice): Transaction | undefined {
  const repaired = repairOrderedListsInFragment(content)
  return repaired === content ? undefined : tr.replaceSelection(new Slice(repaired, openStart, openEnd))
}

/** An address over selected words makes a link of them, which the link mark does. */
const isAddress = (text: string) => /^[a-z][a-z\d+.-]*:\S+$/i.test(text) && URL.canParse(text)

/** Decides for each paste whether the clipboard's HTML counts, or its text, read as Markdown or taken literally. */
export const createMarkdownPasteExtension = (): AnyExtension =>
  Extension.create({
    name: 'markdownPaste',
    addProseMirrorPlugins: () => [
      new Plugin({
        key: new PluginKey('markdownPaste'),
        props: {
          handlePaste: ({ state, dispatch }, { clipboardData }, slice) => {
            if (!clipboardData) return false
            const [text, html] = [clipboardData.getData('text/plain'), clipboardData.getData('text/html')]
            const isInsideCodeBlock = Boolean(state.selection.$from.parent.type.spec.code)
            const kind = classifyPaste({ text, html, hasFiles: clipboardData.files.length > 0, isInsideCodeBlock })
            if (kind === 'markdown' && !state.selection.empty && isAddress(text)) return false
            const transaction =
              kind === 'native'
                ? html && !isFromEditor(html)
                  ? insertRepaired(state, slice)
                  : undefined
                : (kind === 'literal' ? insertLiterally : insertMarkdown)(state, text)
            if (transaction) dispatch(transaction.scrollIntoView())
            return transaction !== undefined
          },
        },
      }),
    ],
  })
