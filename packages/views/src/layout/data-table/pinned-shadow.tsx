import { useEffect, useState } from 'react'
import { PINNED_CELLS } from './column-sizes.ts'

/**
 * The shadow beside pinned columns, visible while other columns are scrolled underneath. Also scrolls the table if the pinned
 * columns cover what Tab has focused.
 */
export function PinnedShadow({ scroller }: { scroller: HTMLElement | null }) {
  const [edge, setEdge] = useState<number | null>(null)
  useEffect(() => {
    const last = scroller?.querySelector('[data-pinned-edge]')
    if (!scroller || !last) return undefined
    let isMoved = false
    const update = () => {
      if (isMoved !== scroller.scrollLeft > 0) {
        isMoved = !isMoved
        scroller.style.setProperty(PINNED_CELLS, isMoved ? 'sticky' : 'static')
      }
      setEdge(isMoved ? last.getBoundingClientRect().right - scroller.getBoundingClientRect().left : null)
    }
    // The CSS property `scroll-padding` would do this, too, but it would also scroll when the focus is in a pinned column.
    const uncoverFocus = ({ target }: FocusEvent) => {
      if (!(target instanceof Element) || !target.matches(':focus-visible')) return
      const cell = target.closest('td, th')
      // The browser may have scrolled to the focused element, but hasn't sent the scroll event yet.
      update()
      if (!cell || getComputedStyle(cell).position === 'sticky') return
      const focusRing = 4
      const covered = last.getBoundingClientRect().right + focusRing - target.getBoundingClientRect().left
      scroller.scrollLeft -= Math.max(0, covered)
    }
    const sizes = new ResizeObserver(update)
    sizes.observe(last)
    // Runs before the scrolled rows render. Reading the position afterwards would force a layout.
    scroller.addEventListener('scroll', update, { passive: true, capture: true })
    scroller.addEventListener('focusin', uncoverFocus)
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', update, { capture: true })
      scroller.removeEventListener('focusin', uncoverFocus)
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
