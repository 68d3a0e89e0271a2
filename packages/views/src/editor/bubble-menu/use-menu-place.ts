import { posToDOMRect, type Editor } from '@tiptap/core'
import { useLayoutEffect, useState, type RefObject } from 'react'
import { scrollContainersOf } from '../layout/scroll-containers.ts'
import { placeMenu } from './place-menu.ts'

/** Keeps the menu at the selection while it is shown. Returns whether the selection is visible. */
export function useMenuPlace(editor: Editor, menu: RefObject<HTMLElement | null>, isShown: boolean): boolean {
  const [isInSight, setIsInSight] = useState(true)

  useLayoutEffect(() => {
    const element = menu.current
    if (!isShown || !element) return undefined
    const containers = scrollContainersOf(editor.view.dom)
    const place = () => {
      if (editor.isDestroyed) return
      const { from, to } = editor.state.selection
      const { clientWidth: width, clientHeight: height } = document.documentElement
      const size = { width: element.offsetWidth, height: element.offsetHeight }
      const areas = containers.map((container) => container.getBoundingClientRect())
      const found = placeMenu(posToDOMRect(editor.view, from, to), size, { width, height }, areas)
      if (found) Object.assign(element.style, { left: `${found.left}px`, top: `${found.top}px` })
      setIsInSight(found !== undefined)
    }
    place()
    const stop = new AbortController()
    // Also runs when an image above has loaded, or when the menu's content changes.
    const sizes = new ResizeObserver(place)
    for (const observed of [editor.view.dom, element]) sizes.observe(observed)
    document.addEventListener('scroll', place, { capture: true, passive: true, signal: stop.signal })
    window.addEventListener('resize', place, { signal: stop.signal })
    editor.on('transaction', place)
    return () => {
      stop.abort()
      sizes.disconnect()
      editor.off('transaction', place)
    }
  }, [editor, menu, isShown])

  return isInSight
}
