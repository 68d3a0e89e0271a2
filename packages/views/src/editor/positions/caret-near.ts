import { GapCursor } from '@tiptap/pm/gapcursor'
import type { Node } from '@tiptap/pm/model'
import { NodeSelection, Selection } from '@tiptap/pm/state'
import { isDynamicBlockLanguage } from '../extensions/code-block/previewed-block.ts'

/**
 * Returns the caret position that is closest to a position. Never selects an image or file, because the next
 * key could delete it. Skips diagrams and HTML blocks, because a caret in their hidden code selects the whole block.
 */
export function caretNear(document: Node, position: number): Selection {
  const $position = document.resolve(position)
  const near = Selection.near($position)
  const { $from } = near
  if (isDynamicBlockLanguage($from.parent.attrs['language']) && $from.after() > position)
    return caretNear(document, $from.after())
  if (!(near instanceof NodeSelection)) return near
  return $position.nodeBefore?.isTextblock ? Selection.near($position, -1) : new GapCursor($position)
}
