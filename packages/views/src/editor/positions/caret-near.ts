import { GapCursor } from '@tiptap/pm/gapcursor'
import type { Node } from '@tiptap/pm/model'
import { NodeSelection, Selection } from '@tiptap/pm/state'

/**
 * Returns the caret position that is closest to a position. Never selects an image or file, because the next
 * letter would replace it.
 */
export function caretNear(document: Node, position: number): Selection {
  const $position = document.resolve(position)
  const near = Selection.near($position)
  if (!(near instanceof NodeSelection)) return near
  return $position.nodeBefore?.isTextblock ? Selection.near($position, -1) : new GapCursor($position)
}
