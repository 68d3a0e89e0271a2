import { useEffect, useState } from 'react'
import { PINNED_CELLS } from './column-sizes.ts'

/** The shadow beside pinned columns, visible while other columns are scrolled underneath. */
export function PinnedShadow({ scroller }: { scroller: HTMLElement | null }) {
  const [edge, setEdge] = useState<number | null>(null)
  useEffect(() => {
    const last = scroller?.querySelector('[data-pinned-edge]')
    if (!scroller || !last) return undefined
    let isMoved = false
    const look = () => {
      if (isMoved !== scroller.scrollLeft > 0) {
        isMoved = !isMoved
        scroller.style.setProperty(PINNED_CELLS, isMoved ? 'sticky' : 'static')
      }
      const covered = isMoved ? last.getBoundingClientRect().right - scroller.getBoundingClientRect().left : null
      // Tab scrolls to a cell only if it is outside this padding. The pinned columns would otherwise cover the focus.
      scroller.style.scrollPaddingLeft = `${covered ?? 0}px`
      setEdge(covered)
    }
    const sizes = new ResizeObserver(look)
    sizes.observe(last)
    // Runs before the scrolled rows render. Reading the position afterwards would force a layout.
    scroller.addEventListener('scroll', look, { passive: true, capture: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', look, { capture: true })
    }
  }, [scroller])
  if (edge === null) return null
  return (
    <div
      aria-hidden
      data-slot="pinned-shadow"
      className="pointer-events-none absolute inset-y-0 z-10 w-2 bg-linear-to-r from-foreground/8 to-transparent"
      style={{ left: edge }}
    />
  )
}
