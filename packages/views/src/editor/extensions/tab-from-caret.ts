import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'

/**
 * Makes Tab move the focus to the next control after the caret. The browser would search from the start of the text, and
 * focus a checkbox or mention above the caret instead of the field after the text.
 */
export const TabFromCaret = Extension.create({
  name: 'tabFromCaret',
  addProseMirrorPlugins: () => [
    new Plugin({
      view({ dom }) {
        const skipControls = ({ key, target, shiftKey, ctrlKey, altKey, metaKey, defaultPrevented }: KeyboardEvent) => {
          if (key !== 'Tab' || target !== dom || defaultPrevented || shiftKey || ctrlKey || altKey || metaKey) return
          const caret = getSelection()!.getRangeAt(0)
          const controls = [...dom.querySelectorAll<HTMLElement>('[contenteditable=false] :is(a[href], :enabled)')]
          // Focuses the last control before the caret. The browser then handles Tab and moves on to the next control after it.
          controls.findLast((control) => caret.comparePoint(control, 0) < 0)?.focus({ preventScroll: true })
        }
        // Listens on the window, because lists, menus and the fields around the editor can handle Tab first.
        window.addEventListener('keydown', skipControls)
        return { destroy: () => window.removeEventListener('keydown', skipControls) }
      },
    }),
  ],
})
