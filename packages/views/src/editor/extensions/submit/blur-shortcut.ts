import { Extension, type AnyExtension } from '@tiptap/core'

/** Provides a shortcut to leave the text, because Tab indents lists and code. */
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
