import { Extension } from '@tiptap/core'
import { toggleQuote } from './toggle-quote.ts'

/** Replaces Tiptap's shortcut, so that it works in lists like the toolbar's button. */
export const QuoteShortcut = Extension.create({
  name: 'quoteShortcut',
  addKeyboardShortcuts() {
    return {
      'Mod-Shift-b': () => {
        toggleQuote(this.editor)
        return true
      },
    }
  },
})
