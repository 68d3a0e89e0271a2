import { useEffect } from 'react'

/**
 * Marks the page while a separator is dragged, so that the resize cursor stays visible everywhere. The attribute is set
 * on the root, because a `:has()` selector for the dragged separator would recompute the panels' styles on each change
 * inside them.
 */
export function useResizingMark(separator: Element | null): void {
  useEffect(() => {
    if (!separator) return undefined
    const { dataset } = document.documentElement
    let isMarked = false
    const check = () => {
      const isDragged = separator.getAttribute('data-separator') === 'active'
      if (isDragged === isMarked) return
      isMarked = isDragged
      if (isDragged) dataset['resizing'] = separator.getAttribute('aria-orientation') === 'horizontal' ? 'row' : 'col'
      else delete dataset['resizing']
    }
    check()
    const observer = new MutationObserver(check)
    observer.observe(separator, { attributes: true, attributeFilter: ['data-separator'] })
    return () => {
      observer.disconnect()
      if (isMarked) delete dataset['resizing']
    }
  }, [separator])
}
