import { Extension } from '@tiptap/core'

/**
 * Handles the shortcut for redo even if there is nothing to redo. ProseMirror would otherwise look for the same key
 * without Shift, and undo the last change. This happens on macOS, and with Caps Lock on.
 */
export const RedoShortcut = Extension.create({
  name: 'redoShortcut',
  // Must be higher than the priority of the shortcuts for shared documents, which is 1000.
  priority: 1001,
  addKeyboardShortcuts: () => ({
    'Shift-Mod-z'({ editor }) {
      editor.commands.redo()
      return true
    },
  }),
})
