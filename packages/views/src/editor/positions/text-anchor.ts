import { dictationSeparator } from '@quorvel/core/voice/dictation-separator.ts'
import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Selection } from '@tiptap/pm/state'

/** A position in a text that doesn't depend on the editor, so that it can be created before the editor exists. */
export interface TextAnchor {
  /** The index of a top-level block. */
  block: number
  /** The number of non-whitespace characters before the position in that block, in UTF-16 units. */
  offset: number
  /** 1 means directly before the character at `offset`, any other value directly after the previous one. */
  bias: number
}

/** Returns the end of the text. The empty paragraph that the editor keeps below a list or quote doesn't count. */
function endOf(document: Node): number {
  const { lastChild, childCount, content } = document
  if (childCount < 2 || lastChild?.type.name !== 'paragraph' || lastChild.childCount > 0) return content.size
  const above = document.child(childCount - 2)
  const end = content.size - lastChild.nodeSize
  return /List$|^blockquote$/.test(above.type.name) ? Selection.near(document.resolve(end), -1).head : content.size
}

/** Converts an anchor to an editor position. If the text has changed, the result is still in the same block. */
export function posFromAnchor(document: Node, { block, offset, bias }: TextAnchor): number {
  if (document.childCount === 0) return 0
  if (block >= document.childCount) return endOf(document)
  const index = Math.max(0, block)
  const wanted = Math.max(0, offset)
  const named = document.child(index)
  const start = document.children.slice(0, index).reduce((size, child) => size + child.nodeSize, 1)
  let passed = 0
  let afterLast = start
  let found: number | undefined
  named.descendants((node, position) => {
    if (found !== undefined || !node.isText) return found === undefined
    for (const { index: at } of node.text!.matchAll(/[^\s]/g)) {
      if (passed === wanted) {
        found = bias === 1 ? start + position + at : afterLast
        return false
      }
      passed++
      afterLast = start + position + at + 1
    }
    return false
  })
  return found ?? (passed === wanted ? afterLast : start + named.content.size)
}

/** Inserts dictated text, with spaces as a typist would set them. If `atCaret` is false, inserts it at the end. */
export function insertDictation(editor: Editor, text: string, atCaret: boolean): void {
  const spoken = text.replace(/\s*\n\s*/g, ' ').trim()
  if (!spoken) return
  const { doc, selection, tr } = editor.state
  const { from, to } = atCaret ? selection : Selection.atEnd(doc)
  const textBetween = (start: number, end: number) =>
    doc.textBetween(Math.max(0, start), Math.min(end, doc.content.size), '\n', ' ')
  const head = dictationSeparator(textBetween(from - 1, from) || '\n', spoken) + spoken
  const tail = dictationSeparator(spoken, textBetween(to, to + 1) || '\n')
  tr.insertText(head + tail, from, to)
  tr.setSelection(Selection.near(tr.doc.resolve(Math.min(from + head.length, tr.doc.content.size)), -1))
  editor.view.dispatch(tr.scrollIntoView())
}
