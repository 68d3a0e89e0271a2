import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { useLayoutEffect, useState, type RefObject } from 'react'

/** With less space, the sidebar would leave too little for the content, whose texts would be cut or overlap. */
const NARROWEST_SPLIT_PAGE = 720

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
    const measure = () => {
      const width = element.clientWidth
      // A hidden page has no width, and keeps its layout.
      if (width > 0) setNarrow(width < NARROWEST_SPLIT_PAGE)
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [page])
  return isMobile || isNarrow
}
