import { autoUpdate, computePosition, flip, hide, offset, shift } from '@floating-ui/dom'
import { posToDOMRect, type Editor } from '@tiptap/core'
import { useLayoutEffect, useState, type RefObject } from 'react'

const GAP = 8

/** Keeps the menu at the selection while it is shown. Returns whether the selection is visible. */
export function useMenuPlace(editor: Editor, menu: RefObject<HTMLElement | null>, isShown: boolean): boolean {
  const [isInSight, setIsInSight] = useState(true)

  useLayoutEffect(() => {
    const element = menu.current
    if (!isShown || !element) return undefined
    const selection = {
      contextElement: editor.view.dom,
      getBoundingClientRect() {
        const { from, to } = editor.state.selection
        return posToDOMRect(editor.view, from, to)
      },
    }
    const place = async () => {
      if (editor.isDestroyed) return
      const { x, y, middlewareData } = await computePosition(selection, element, {
        strategy: 'fixed',
        placement: 'top',
        middleware: [
          offset(GAP),
          flip({ padding: GAP, crossAxis: false }),
          // Keeps the menu above the text, so that it doesn't cover the panels beside it.
          shift({ padding: GAP, altBoundary: true }),
          // If there is no space above or below, the menu covers the selected text.
          shift({ padding: GAP, crossAxis: true }),
          hide(),
        ],
      })
      Object.assign(element.style, { left: `${x}px`, top: `${y}px` })
      setIsInSight(!middlewareData.hide?.referenceHidden)
    }
    const follow = () => void place()
    const stop = autoUpdate(selection, element, follow)
    editor.on('transaction', follow)
    return () => {
      stop()
      editor.off('transaction', follow)
    }
  }, [editor, menu, isShown])

  return isInSight
}
