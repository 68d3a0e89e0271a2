import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'

/**
 * Makes Home work right after an editor gets the focus. Browsers move the caret to the start of the text on focus, and
 * ProseMirror undoes every such move for 200 ms. It would also undo a move that the user makes with a key.
 */
export const CaretAfterFocus = Extension.create({
  name: 'caretAfterFocus',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleDOMEvents: {
          // Restores the caret's position at once, so that ProseMirror doesn't have to do it later.
          focus: (view) => view.focus(),
          keydown(view) {
            // Ends the 200 ms. ProseMirror has no public method for that.
            const { input } = view as EditorView & { input: { lastFocus: number } }
            input.lastFocus = 0
          },
        },
      },
    }),
  ],
})
