import type { Editor } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'

/** Whether text is selected that the menu can format or use. */
export function shouldShowBubbleMenu({ isEditable, state }: Editor, hasSelectionAction: boolean): boolean {
  const { doc, selection } = state
  const { from, to, $from, empty } = selection
  if (!isEditable || empty || selection instanceof NodeSelection) return false
  if ($from.parent.type.spec.code && !hasSelectionAction) return false
  // Stops at the first character, so that this is fast for long selections.
  let hasText = false
  doc.nodesBetween(from, to, (node, position) => {
    if (node.isText && !hasText)
      hasText = /\S/.test(node.text!.slice(Math.max(0, from - position), Math.max(0, to - position)))
    return !hasText
  })
  return hasText
}
