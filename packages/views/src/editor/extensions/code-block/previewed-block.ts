import type { Editor } from '@tiptap/core'
import type { Node, ResolvedPos } from '@tiptap/pm/model'
import { NodeSelection, Selection, TextSelection } from '@tiptap/pm/state'

/** Transaction metadata that makes the block at this position show its code. */
export const OPEN_BLOCK_SOURCE_META = 'quorvel:openBlockSource'

/** The languages whose blocks show a preview instead of their code. */
export const isDynamicBlockLanguage = (language: unknown): boolean => language === 'html' || language === 'mermaid'

export type Direction = -1 | 1

/** Whether a block currently shows its preview. The caret can't be in its code then. */
function isPreviewedBlock(editor: Editor, node: Node | null, position: number, typeName: string): boolean {
  if (node?.type.name !== typeName || !isDynamicBlockLanguage(node.attrs['language'])) return false
  const element = editor.view.nodeDOM(position)
  const preview = '[data-dynamic-block-view="preview"]'
  return element instanceof Element && (element.matches(preview) || element.querySelector(preview) !== null)
}

function cutFrom($position: ResolvedPos, direction: Direction): ResolvedPos | undefined {
  if ($position.parent.type.spec.isolating) return undefined
  for (let depth = $position.depth - 1; depth >= 0; depth--) {
    const ancestor = $position.node(depth)
    const hasSibling = direction < 0 ? $position.index(depth) > 0 : $position.index(depth) + 1 < ancestor.childCount
    if (hasSibling)
      return $position.doc.resolve(direction < 0 ? $position.before(depth + 1) : $position.after(depth + 1))
    if (ancestor.type.spec.isolating) return undefined
  }
  return undefined
}

/** Returns the position between a block and the previous one. The given position can be nested deeply in the block. */
export const cutBefore = ($position: ResolvedPos): ResolvedPos | undefined => cutFrom($position, -1)
export const cutAfter = ($position: ResolvedPos): ResolvedPos | undefined => cutFrom($position, 1)

/** Makes the arrow keys select a previewed block, because the caret must not enter its hidden code. */
export function selectPreviewedBlock(editor: Editor, typeName: string, direction: Direction): boolean {
  const { doc, selection, tr } = editor.state
  const { $head, empty } = selection
  if (!(selection instanceof TextSelection) || !empty || $head.depth === 0) return false
  if (!editor.view.endOfTextblock(direction < 0 ? 'up' : 'down')) return false
  const edge = doc.resolve(direction < 0 ? $head.before() : $head.after())
  const next = Selection.findFrom(edge, direction)
  if (!(next instanceof TextSelection) || next.$from.depth === 0) return false
  const position = next.$from.before()
  if (!isPreviewedBlock(editor, next.$from.parent, position, typeName)) return false
  editor.view.dispatch(tr.setSelection(NodeSelection.create(doc, position)).scrollIntoView())
  return true
}

/**
 * Returns the block that Backspace (-1) or Delete (1) would join with the caret's line, and the position between the two.
 * Undefined if the caret isn't at that edge of its line.
 */
export function blockBesideCaret(selection: Selection, direction: Direction) {
  const { $head, empty } = selection
  const isAtEdge = $head.parentOffset === (direction < 0 ? 0 : $head.parent.content.size)
  if (!(selection instanceof TextSelection) || !empty || $head.depth === 0 || !isAtEdge) return undefined
  const $cut = cutFrom($head, direction)
  const block = direction < 0 ? $cut?.nodeBefore : $cut?.nodeAfter
  return $cut && block && $cut.depth === $head.depth - 1 ? { block, $cut } : undefined
}

/** Makes Backspace and Delete select the adjacent previewed block. By default they would merge the current text with its code. */
export function deleteTowardPreviewedBlock(editor: Editor, typeName: string, direction: Direction): boolean {
  const { selection, tr } = editor.state
  const { $head } = selection
  const beside = blockBesideCaret(selection, direction)
  if (!beside) return false
  const { block, $cut } = beside
  const position = direction < 0 ? $cut.pos - block.nodeSize : $cut.pos
  if (!isPreviewedBlock(editor, block, position, typeName)) return false
  if ($head.parent.content.size === 0) tr.delete($head.before(), $head.after())
  tr.setSelection(NodeSelection.create(tr.doc, tr.mapping.map(position)))
  editor.view.dispatch(tr.scrollIntoView())
  return true
}

/** Makes Enter open the code of a selected previewed block, with the caret at the start. */
export function openBlockSource(editor: Editor, typeName: string): boolean {
  const { selection, tr } = editor.state
  if (!editor.isEditable || !(selection instanceof NodeSelection) || selection.node.type.name !== typeName) return false
  if (!isDynamicBlockLanguage(selection.node.attrs['language'])) return false
  tr.setSelection(TextSelection.create(tr.doc, selection.from + 1)).setMeta(OPEN_BLOCK_SOURCE_META, selection.from)
  editor.view.dispatch(tr.scrollIntoView())
  return true
}
