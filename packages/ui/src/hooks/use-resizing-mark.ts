import { useEffect } from 'react'

/**
 * Marks the page while a separator is dragged, so that the pointer keeps its shape over whatever it crosses. One mark at the root: a rule
 * that looked for the dragged separator would style the panels anew with each change inside them.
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
