import { shouldAutoLink } from '@quorvel/ui/markdown/detect-links.ts'
import { Extension, type AnyExtension } from '@tiptap/core'
import { Node, Slice, type Fragment } from '@tiptap/pm/model'
import { Plugin, PluginKey, Selection, TextSelection, type EditorState, type Transaction } from '@tiptap/pm/state'
import { CellSelection, handlePaste as pasteCells, isInTable } from '@tiptap/pm/tables'
import type { EditorView } from '@tiptap/pm/view'
import { withoutEmptyEnds } from '../../copy/copied-content.ts'
import { parseMarkdownChunked } from '../../schema/parse-markdown-chunked.ts'
import { fitIntoCell, flattenCells } from './cell-content.ts'
import {
  classifyPaste,
  endQuotesOutsideCode,
  escapeLiteralSignsOutsideCode,
  escapeRawHtmlTagsOutsideCode,
  isFromEditor,
} from './classify-paste.ts'
import { dropBlockStyles } from './drop-block-styles.ts'
import { markTasks } from './mark-tasks.ts'
import { pasteDialect } from './paste-dialect.ts'
import { raiseDigits } from './raise-digits.ts'
import { repairOrderedListsInFragment } from './repair-ordered-lists.ts'
import { restoreLists } from './restore-lists.ts'
import { textSlice } from './text-slice.ts'

/** A string is inserted as is, with the formatting of the surrounding text. */
type Pasted = Slice | string

function readLiterally({ schema, selection }: EditorState, text: string): Pasted {
  if (selection.$from.parent.type.spec.code) return text.replace(/\r\n?/g, '\n')
  return text.includes('\n') ? textSlice(schema, text) : text
}

const isWhole = (block: Node | null) => block?.type.name === 'codeBlock' || block?.type.name === 'table'

/** Merges the first and last block with the line into which they are pasted, except tables and code. */
function openAtItsEnds(blocks: Fragment): Slice {
  const { openStart, openEnd } = Slice.maxOpen(blocks, false)
  return new Slice(blocks, isWhole(blocks.firstChild) ? 0 : openStart, isWhole(blocks.lastChild) ? 0 : openEnd)
}

function readMarkdown(state: EditorState, text: string): Pasted {
  const { content, childCount, firstChild, textContent } = Node.fromJSON(
    state.schema,
    parseMarkdownChunked(
      endQuotesOutsideCode(escapeRawHtmlTagsOutsideCode(escapeLiteralSignsOutsideCode(text))),
      pasteDialect,
    ),
  )
  const isLine = childCount === 1 && firstChild!.type.name === 'paragraph'
  if (childCount === 0 || (isLine && firstChild!.childCount === 0)) return readLiterally(state, text)
  // Plain text without formatting keeps its leading and trailing spaces, but not the line break of a copied line.
  if (isLine && textContent === text.trim() && firstChild!.children.every(({ marks }) => marks.length === 0))
    return text.replace(/^[\r\n]+|[\r\n]+$/g, '')
  return openAtItsEnds(content)
}

const isAddress = (text: string) => /^[a-z][a-z\d+.-]*:\S+$/i.test(text) && URL.canParse(text)

/** Pasting a URL over selected text links that text. Moves the caret behind it, because the next letter would replace it. */
function linkSelection({ schema, selection, tr }: EditorState, { content }: Slice): Transaction | undefined {
  const href = content.textBetween(0, content.size)
  if (!(selection instanceof TextSelection) || selection.empty || !isAddress(href) || !shouldAutoLink(href))
    return undefined
  const { from, to } = selection
  return tr.addMark(from, to, schema.marks['link']!.create({ href })).setSelection(TextSelection.create(tr.doc, to))
}

/**
 * Returns what to insert. `native` is ProseMirror's result for the clipboard, and is used where that is good enough. `isPlain` means
 * that the person chose to paste without formatting.
 */
function readClipboard(state: EditorState, clipboard: DataTransfer, native: Slice, isPlain: boolean): Pasted {
  const [text, html] = [clipboard.getData('text/plain'), clipboard.getData('text/html')]
  const isInsideCodeBlock = Boolean(state.selection.$from.parent.type.spec.code)
  const hasFiles = clipboard.files.length > 0
  const isMarkdownFile = clipboard.getData('vscode-editor-data').includes('"mode":"markdown"')
  const kind = classifyPaste({ text, html, hasFiles, isInsideCodeBlock, isMarkdownFile })
  if (kind === 'literal' || (isPlain && text)) return readLiterally(state, text)
  if (kind === 'markdown') return !state.selection.empty && isAddress(text) ? native : readMarkdown(state, text)
  // Some applications copy each item as a list of its own.
  const repaired = isFromEditor(html) ? native.content : repairOrderedListsInFragment(native.content)
  return repaired === native.content ? native : new Slice(repaired, native.openStart, native.openEnd)
}

/** Empty lines between the blocks of a mail or document. The editor already has space between its blocks. */
const emptyLines = /(?<=<\/(?:p|div|ul|ol|table|h\d)>)\s*(?:<br\b[^>]*>\s*)+(?=<(?:p|div|ul|ol|table|h\d)\b)/gi

/** Adapts copied HTML of other applications to the editor. */
function adaptHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replace(emptyLines, ''), 'text/html')
  for (const adapt of [dropBlockStyles, raiseDigits, restoreLists, markTasks, flattenCells]) adapt(body)
  return body.innerHTML
}

/** Adds a line for the caret below a pasted table or code block. Otherwise, the next letter could go into the last cell. */
const withLineBelow = (slice: Slice, { schema }: EditorState): Slice =>
  slice.openEnd === 0 && isWhole(slice.content.lastChild)
    ? new Slice(slice.content.addToEnd(schema.node('paragraph')), slice.openStart, 1)
    : slice

/**
 * Starts a new line for several blocks that are pasted in front of a line. Otherwise, the last block would be joined with it,
 * and a heading would become plain text, for example. Only paragraphs are joined with each other.
 */
function startLineAbove({ schema, selection, tr }: EditorState, { content, openEnd }: Slice): Transaction | undefined {
  const { $from, empty } = selection
  // In a list, the new line is an item.
  const item = $from.depth > 1 && $from.index(-1) === 0 ? $from.node(-1).type : undefined
  const isLine = $from.depth === 1 || item?.name === 'listItem' || item?.name === 'taskItem'
  if (!empty || !isLine || $from.parentOffset > 0 || $from.parent.childCount === 0) return undefined
  const isOneLine = openEnd > 0 && !content.textBetween(0, content.size, '\n').includes('\n')
  const areParagraphs = $from.parent.type.name === 'paragraph' && content.lastChild?.type.name === 'paragraph'
  if (isOneLine || areParagraphs) return undefined
  const line = schema.node('paragraph')
  tr.insert($from.before(item ? -1 : 1), item ? item.create(null, line) : line)
  return tr.setSelection(TextSelection.create(tr.doc, $from.pos))
}

/** Moves the caret to the end of pasted cells, because they are selected too. */
function caretInCells(view: EditorView): true {
  const { selection, doc, tr } = view.state
  if (selection instanceof CellSelection) {
    const { pos, nodeAfter } = selection.$headCell
    view.dispatch(tr.setSelection(Selection.near(doc.resolve(pos + nodeAfter!.nodeSize - 1), -1)).scrollIntoView())
  }
  return true
}

function handlePaste(view: EditorView, event: ClipboardEvent, native: Slice, isPlain: boolean): boolean {
  const { state } = view
  const insert = (transaction: Transaction) => {
    // Not marked with "uiEvent", because Tiptap would then parse the text as Markdown a second time.
    view.dispatch(transaction.setMeta('paste', true).scrollIntoView())
    return true
  }
  const pasted = event.clipboardData ? readClipboard(state, event.clipboardData, native, isPlain) : native
  if (typeof pasted === 'string') return insert(state.tr.insertText(pasted))
  const isOneLine = pasted.content.childCount === 1 && pasted.content.firstChild!.type.name === 'paragraph'
  if (isInTable(state) && pasted.size > 0 && !isOneLine)
    return pasteCells(view, event, pasted)
      ? caretInCells(view)
      : insert(state.tr.replaceSelection(fitIntoCell(pasted, state.schema)))
  const above = startLineAbove(state, pasted)
  if (above) return insert(above.replaceSelection(withoutEmptyEnds(pasted)))
  const complete = withLineBelow(pasted, state)
  const linked = complete === native ? linkSelection(state, native) : state.tr.replaceSelection(complete)
  return linked !== undefined && insert(linked)
}

/** Decides for each paste whether to use the clipboard's HTML or its text, and whether to parse the text as Markdown. */
export const createMarkdownPasteExtension = (): AnyExtension =>
  Extension.create({
    name: 'markdownPaste',
    addProseMirrorPlugins() {
      let isPlain = false
      return [
        new Plugin({
          key: new PluginKey('markdownPaste'),
          props: {
            handlePaste: (view, event, native) => handlePaste(view, event, native, isPlain),
            // One of these is called before each paste.
            transformPastedText(text, plain) {
              isPlain = plain
              return text
            },
            transformPastedHTML(html) {
              isPlain = false
              return adaptHtml(html)
            },
          },
        }),
      ]
    },
  })
