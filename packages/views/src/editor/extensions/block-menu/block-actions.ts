import type { Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { TextSelection, type Transaction } from '@tiptap/pm/state'
import { caretNear } from '../../positions/caret-near.ts'
import { armSuggestionTrigger } from '../arming/suggestion-trigger-arming.ts'
import { applyTextBlock } from './apply-text-block.ts'
import type { TextBlockKind } from './block-kinds.ts'
import { canTurnInto, LIST_ITEM_TYPES, type BlockTarget } from './block-target.ts'

const endOf = ({ pos, node }: BlockTarget): number => pos + node.nodeSize

export function turnBlockInto(editor: Editor, target: BlockTarget, kind: TextBlockKind): void {
  if (!canTurnInto(target.node)) return
  const { doc } = editor.state
  const { from, to } = TextSelection.between(doc.resolve(target.pos), doc.resolve(endOf(target)))
  editor.view.focus()
  applyTextBlock(editor.chain().setTextSelection({ from, to }), kind)
    .command(({ tr }) => {
      tr.setSelection(TextSelection.near(tr.selection.$to, -1))
      return true
    })
    .run()
}

/** Moves the selection to the block first. Scrolling and undo both go to the selection, which may be elsewhere. */
function beginAt(editor: Editor, { pos }: BlockTarget): Transaction {
  const { doc, tr } = editor.state
  editor.view.dispatch(tr.setSelection(caretNear(doc, pos)))
  return editor.state.tr
}

export function duplicateBlock(editor: Editor, target: BlockTarget): void {
  // Live editing maps each node object to one shared block. With the same object in both places, undo could change the wrong
  // block.
  const copy = editor.schema.nodeFromJSON(target.node.toJSON())
  const tr = beginAt(editor, target).insert(endOf(target), copy)
  editor.view.dispatch(tr.setSelection(caretNear(tr.doc, endOf(target))).scrollIntoView())
}

/** Also deletes a list or quote that would be empty afterwards. */
export function deleteBlock(editor: Editor, target: BlockTarget): void {
  const place = editor.state.doc.resolve(target.pos)
  let { depth } = place
  while (depth > 0 && place.node(depth).childCount === 1) depth -= 1
  const isAlone = depth < place.depth
  const from = isAlone ? place.before(depth + 1) : target.pos
  const to = isAlone ? place.after(depth + 1) : endOf(target)
  const tr = beginAt(editor, target).delete(from, to)
  editor.view.dispatch(tr.setSelection(caretNear(tr.doc, from)))
}

const isEmptyLine = (node: Node | null): boolean => node !== null && node.isTextblock && node.content.size === 0

/** Inserts a paragraph below the block, or uses the block if it is an empty paragraph, and opens the block menu there. */
export function openInsertMenuBelow(editor: Editor, target: BlockTarget): void {
  const { tr, schema } = editor.state
  const { node, pos } = target
  const isItem = LIST_ITEM_TYPES.has(node.type.name)
  const inside = isItem ? 2 : 1
  let caret = pos + inside
  if (!(isItem ? node.childCount === 1 && isEmptyLine(node.firstChild) : isEmptyLine(node))) {
    const line = (isItem ? node.type : schema.nodes['paragraph'])?.createAndFill()
    if (!line) return
    tr.insert(endOf(target), line)
    caret = endOf(target) + inside
  }
  tr.insertText('/', caret)
  tr.setSelection(TextSelection.create(tr.doc, caret + 1))
  editor.view.dispatch(armSuggestionTrigger(tr, caret).scrollIntoView())
  editor.view.focus()
}
