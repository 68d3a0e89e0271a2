import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { useLayoutEffect, useState, type RefObject } from 'react'

/** With less space, the sidebar would leave too little for the content, whose texts would be cut or overlap. */
const NARROWEST_SPLIT_PAGE = 720

/**
 * A dialog or popover may belong to the sidebar. Moving the sidebar would close it with whatever was typed in it, so the
 * layout stays as long as it is open.
 */
const isPopupOpen = () =>
  [...document.querySelectorAll('[data-base-ui-portal] [role=dialog]:not([data-slot=sheet-content])')].some((popup) =>
    popup.checkVisibility(),
  )

/**
 * Whether a page is too narrow for a sidebar next to its content. Besides the window's width, this depends on the panel
 * to the left of the page.
 */
export function useIsNarrowPage(page: RefObject<HTMLElement | null>): boolean {
  const isMobile = useIsMobile()
  const [isNarrow, setNarrow] = useState(false)
  useLayoutEffect(() => {
    const element = page.current
    if (!element) return undefined
    let shown: boolean | undefined
    let later: ReturnType<typeof setTimeout> | undefined
    const measure = () => {
      clearTimeout(later)
      const width = element.clientWidth
      const next = width < NARROWEST_SPLIT_PAGE
      // A hidden page has no width, and keeps its layout.
      if (width === 0 || next === shown) return
      if (shown !== undefined && isPopupOpen()) {
        later = setTimeout(measure, 300)
        return
      }
      shown = next
      setNarrow(next)
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => {
      clearTimeout(later)
      sizes.disconnect()
    }
  }, [page])
  return isMobile || isNarrow
}
