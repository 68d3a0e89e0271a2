import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'
import type { Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'
import { useEffect, useState } from 'react'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { shouldShowBubbleMenu } from './should-show-bubble-menu.ts'

/** Marks the menu and everything that opens from it, even if that renders elsewhere in the page. */
export const TOOLBAR_PART = 'data-editor-toolbar-of'

/** Whether text is selected, and the focus is in the text or in the menu with this id. */
export function useSelectionInUse(editor: Editor, menuId: string, hasSelectionAction: boolean): boolean {
  const [isInUse, setIsInUse] = useState(false)
  const hasAction = useLatest(hasSelectionAction)

  useEffect(() => {
    const stop = new AbortController()
    let isSelecting = false
    let later: ReturnType<typeof setTimeout> | undefined
    const isWithin = (target: EventTarget | null) => {
      const origin = contextMenuOrigin(target)
      if (!(origin instanceof Node)) return false
      const isInMenu = origin instanceof Element && origin.closest(`[${TOOLBAR_PART}="${menuId}"]`) !== null
      return isInMenu || editor.view.dom.contains(origin)
    }
    const check = () =>
      setIsInUse(!isSelecting && shouldShowBubbleMenu(editor, hasAction.current) && isWithin(document.activeElement))
    // Waits until the focus has moved and the editor has read the DOM selection.
    const checkLater = () => {
      clearTimeout(later)
      later = setTimeout(() => {
        if (!editor.isDestroyed) check()
      })
    }
    // While the focus moves, no element has it. The menu must not unmount in that moment.
    const follow = ({ transaction }: { transaction: Transaction }) => {
      if (!transaction.getMeta('blur')) check()
    }
    const press = ({ target, button }: PointerEvent) => {
      // The menu stays hidden while the user is selecting with the mouse.
      isSelecting = button === 0 && target instanceof Node && editor.view.dom.contains(target)
      if (isSelecting || !isWithin(target)) setIsInUse(false)
    }
    const release = () => {
      if (isSelecting) checkLater()
      isSelecting = false
    }
    document.addEventListener('pointerdown', press, { capture: true, signal: stop.signal })
    document.addEventListener('pointerup', release, { capture: true, signal: stop.signal })
    document.addEventListener('pointercancel', release, { capture: true, signal: stop.signal })
    document.addEventListener('focusout', checkLater, { signal: stop.signal })
    editor.on('transaction', follow)
    editor.on('focus', checkLater)
    // The menu is mounted after the editor, so text can be selected already.
    checkLater()
    return () => {
      stop.abort()
      clearTimeout(later)
      editor.off('transaction', follow)
      editor.off('focus', checkLater)
    }
  }, [editor, menuId, hasAction])

  return isInUse
}
