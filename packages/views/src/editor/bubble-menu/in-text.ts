import type { Editor, SingleCommands } from '@tiptap/core'

/**
 * Focuses the text synchronously and returns its commands. Tiptap's own `focus` command waits for a frame, in
 * which keystrokes would be lost.
 */
export function inText(editor: Editor): SingleCommands {
  editor.view.focus()
  return editor.commands
}
