import { dictationSeparator } from '@quorvel/core/voice/dictation-separator.ts'
import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Selection } from '@tiptap/pm/state'

/** A place in a text that does not depend on an editor's positions, so that it can be named before there is an editor. */
export interface TextAnchor {
  /** Index of a top-level block. */
  block: number
  /** How many characters other than white space come before the place in that block, in UTF-16 units. */
  offset: number
  /** 1: just before the character at `offset`. Any other value: just after the character before it. */
  bias: number
}

/** The position that an anchor names. One whose text has changed since then still leads into its block. */
export function posFromAnchor(document: Node, { block, offset, bias }: TextAnchor): number {
  if (document.childCount === 0) return 0
  if (block >= document.childCount) return document.content.size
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

/** Inserts spoken words as one would type them. `atCaret`: whether the editor ever had the focus; the text's end otherwise. */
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
  editor.commands.focus()
}
