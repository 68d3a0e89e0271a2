import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'

/**
 * Lets Home and other keys move the caret to the start of the text right after the editor was focused. Browsers put the
 * caret there on focus. To undo that, ProseMirror moves it back during the next 200 ms, even if the user has moved it.
 */
export const CaretAfterFocus = Extension.create({
  name: 'caretAfterFocus',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleDOMEvents: {
          // Moves the caret back at once.
          focus: (view) => view.focus(),
          keydown(view) {
            // ProseMirror has no public way to end the 200 ms.
            const { input } = view as EditorView & { input: { lastFocus: number } }
            input.lastFocus = 0
          },
        },
      },
    }),
  ],
})
