import { Extension } from '@tiptap/core'
import { Selection } from '@tiptap/pm/state'

/** Backspace at the start of a text turns its first heading into a paragraph. Without this, the key does nothing there. */
export const LeaveFirstHeading = Extension.create({
  name: 'leaveFirstHeading',
  addKeyboardShortcuts: () => ({
    Backspace({ editor }) {
      const { doc, selection } = editor.state
      const isAtStart = selection.empty && selection.from === Selection.atStart(doc).from
      return isAtStart && selection.$from.parent.type.name === 'heading' && editor.commands.setParagraph()
    },
  }),
})
