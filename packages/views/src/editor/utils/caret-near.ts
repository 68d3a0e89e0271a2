import { GapCursor } from '@tiptap/pm/gapcursor'
import type { Node } from '@tiptap/pm/model'
import { NodeSelection, Selection } from '@tiptap/pm/state'

/** The caret at a place, or as near as it can stand. It never selects a picture or a file, which the next letter would replace. */
export function caretNear(document: Node, position: number): Selection {
  const $position = document.resolve(position)
  const near = Selection.near($position)
  if (!(near instanceof NodeSelection)) return near
  return $position.nodeBefore?.isTextblock ? Selection.near($position, -1) : new GapCursor($position)
}
