import { Extension, type AnyExtension } from '@tiptap/core'

/** Tab indents in lists and code, so the keyboard needs another way out of the text. */
export const createBlurShortcutExtension = (): AnyExtension =>
  Extension.create({
    name: 'blurShortcut',
    addKeyboardShortcuts() {
      return {
        Escape: () => {
          this.editor.view.dom.blur()
          return true
        },
      }
    },
  })
