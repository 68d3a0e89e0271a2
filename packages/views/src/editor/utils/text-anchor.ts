import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'

/** A place in a text that does not depend on an editor's positions, so that it can be named before there is an editor. */
export interface TextAnchor {
  /** Index of a top-level block. */
  block: number
  /** How many characters other than white space come before the place in that block, in UTF-16 units. */
  offset: number
  /** 1: just before the character at `offset`. Any other value: just after the character before it. */
  bias: number
}

// placeholder: the place that an anchor names, instead of the text's end
export const posFromAnchor = (document: Node, _anchor: TextAnchor): number => document.content.size

/** `atCaret`: whether the editor ever had the focus; the end of the text otherwise. */
// placeholder: spoken words join the words around them
export function insertDictation(editor: Editor, text: string, atCaret: boolean): void {
  const end = editor.state.doc.content.size
  const { from, to } = atCaret ? editor.state.selection : { from: end, to: end }
  editor.chain().focus().insertContentAt({ from, to }, { type: 'text', text }).run()
}
