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
      setEdge(isMoved ? last.getBoundingClientRect().right - scroller.getBoundingClientRect().left : null)
    }
    /**
     * Scrolls back if Tab has focused something under the pinned columns. `scroll-padding` would do that too, but it would
     * also scroll when the focus is in a pinned column.
     */
    const uncover = ({ target }: FocusEvent) => {
      if (!(target instanceof Element) || !target.matches(':focus-visible')) return
      const cell = target.closest('td, th')
      // The browser may have just scrolled to the focus, and its scroll event comes later.
      look()
      if (!cell || getComputedStyle(cell).position === 'sticky') return
      const focusRing = 4
      const covered = last.getBoundingClientRect().right + focusRing - target.getBoundingClientRect().left
      scroller.scrollLeft -= Math.max(0, covered)
    }
    const sizes = new ResizeObserver(look)
    sizes.observe(last)
    // Runs before the scrolled rows render. Reading the position afterwards would force a layout.
    scroller.addEventListener('scroll', look, { passive: true, capture: true })
    scroller.addEventListener('focusin', uncover)
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', look, { capture: true })
      scroller.removeEventListener('focusin', uncover)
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
