import type { Editor } from '@tiptap/core'

/** An action that a host adds to the menu over selected text. */
export interface SelectionAction {
  label: string
  /** False keeps the selection and the menu. */
  onSelect: () => boolean | void
}

interface EditorBubbleMenuProps {
  editor: Editor
  /** The issue that the text belongs to. */
  currentIssueId?: string | undefined
  selectionAction?: SelectionAction | undefined
}

// placeholder: the menu over selected text
export function EditorBubbleMenu(_props: EditorBubbleMenuProps): null {
  return null
}
