import type { Editor } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'

/** Whether words are selected that the menu can do something with. */
export function shouldShowBubbleMenu({ isEditable, state }: Editor, hasSelectionAction: boolean): boolean {
  const { doc, selection } = state
  const { from, to, $from, empty } = selection
  if (!isEditable || empty || selection instanceof NodeSelection) return false
  if ($from.parent.type.spec.code && !hasSelectionAction) return false
  // The first letter is found at once, however much is selected.
  let hasText = false
  doc.nodesBetween(from, to, (node, position) => {
    if (node.isText && !hasText)
      hasText = /\S/.test(node.text!.slice(Math.max(0, from - position), Math.max(0, to - position)))
    return !hasText
  })
  return hasText
}
