import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'
import type { Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'
import { useEffect, useState } from 'react'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { shouldShowBubbleMenu } from './should-show-bubble-menu.ts'

/** Marks the menu and all that opens from it, wherever in the page that is drawn. */
export const TOOLBAR_PART = 'data-editor-toolbar-of'

/** Whether there are selected words and somebody is at them: in the text or in the menu called `menuId`. */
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
    // Once the focus has arrived where it goes, and the editor has read what was selected.
    const checkLater = () => {
      clearTimeout(later)
      later = setTimeout(() => {
        if (!editor.isDestroyed) check()
      })
    }
    // While the focus moves, it is nowhere: a menu that went for that moment would lose it again.
    const follow = ({ transaction }: { transaction: Transaction }) => {
      if (!transaction.getMeta('blur')) check()
    }
    const press = ({ target, button }: PointerEvent) => {
      // While the mouse selects, a menu would only be in its way.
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
    return () => {
      stop.abort()
      clearTimeout(later)
      editor.off('transaction', follow)
      editor.off('focus', checkLater)
    }
  }, [editor, menuId, hasAction])

  return isInUse
}
