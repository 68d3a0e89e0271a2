import type { Editor, SingleCommands } from '@tiptap/core'

/** The commands of a text that has the focus again at once. The framework's own way to it takes a frame, in which keys get lost. */
export function inText(editor: Editor): SingleCommands {
  editor.view.focus()
  return editor.commands
}
