import type { Editor } from '@tiptap/core'
import { Node } from '@tiptap/pm/model'
import { Selection } from '@tiptap/pm/state'
import { Transform } from '@tiptap/pm/transform'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'

/** Returns the position of the first thing after `from` that isn't white space. */
function nextContent(doc: Node, from: number): number | undefined {
  let found: number | undefined
  doc.nodesBetween(from, doc.content.size, (node, start) => {
    if (found !== undefined) return false
    if (node.isText) {
      const skipped = Math.max(from - start, 0)
      const offset = node.text!.slice(skipped).search(/\S/)
      if (offset >= 0) found = start + skipped + offset
    } else if (node.isLeaf && !node.isTextblock && node.type.name !== 'hardBreak') found = start
    return true
  })
  return found
}

/** Returns the document without formatting and links. All positions stay the same. */
const withoutMarks = (doc: Node) => new Transform(doc).removeMark(0, doc.content.size).doc.content

/**
 * Removes `markdown` from the start of the text, and the white space after it. The rest of the text keeps its caret.
 * Does nothing if the text doesn't start with it.
 */
export function removeStart({ state, view }: Editor, markdown: string): void {
  const start = Node.fromJSON(state.schema, parseMarkdownChunked(markdown))
  const end = Selection.atEnd(start).to
  // Compares only the words: a URL is a link in the sent text, but can still be plain text in the editor.
  const difference = withoutMarks(start).findDiffStart(withoutMarks(state.doc))
  if (difference !== null && difference < end) return
  const { tr, doc } = state
  view.dispatch(tr.delete(0, nextContent(doc, end) ?? doc.content.size).setMeta('addToHistory', false))
}
