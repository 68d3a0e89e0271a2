import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { startTransition, useCallback, useLayoutEffect, useState } from 'react'

/**
 * A larger scroll distance per frame counts as fast scrolling. No cards are rendered then, because that would
 * delay the scrolling.
 */
const FAST_SCROLL_STEP = 150
const REST_MS = 80

/** The first column, and the one after the last. */
type Range = readonly [from: number, to: number]

/** The distance between two columns before they can be measured. */
const USUAL_PITCH = 288

/** The number of columns to render on both sides of the visible ones. */
const MORE_COLUMNS = 3

const around = (left: number, width: number, pitch: number): Range => [
  Math.max(0, Math.floor(left / pitch) - MORE_COLUMNS),
  Math.ceil((left + width) / pitch) + MORE_COLUMNS,
]

function nearColumns(scroller: HTMLElement): Range {
  const column = scroller.querySelector<HTMLElement>('[data-qv=board-column]')
  if (!column) return [0, 0]
  const pitch = column.offsetWidth + Number.parseFloat(getComputedStyle(scroller).columnGap)
  return around(scroller.scrollLeft, scroller.clientWidth, pitch)
}

/**
 * Returns the columns whose cards should be rendered. The first render already contains the right ones, limited to
 * the window's width.
 */
export function useNearColumns(scroller: HTMLElement | null, firstLeft: number) {
  const [near, setNear] = useState(() => around(firstLeft, innerWidth, USUAL_PITCH))
  // If the board restores a scroll position, its full width is needed at once.
  const isWhole = useIsPainted(firstLeft > 0)
  const look = useCallback(() => {
    const next: Range = scroller ? nearColumns(scroller) : [0, 0]
    setNear((held) => (held[0] === next[0] && held[1] === next[1] ? held : next))
  }, [scroller])
  useLayoutEffect(() => {
    if (!scroller) return undefined
    let [left, timer] = [scroller.scrollLeft, 0]
    const follow = () => {
      const moved = Math.abs(scroller.scrollLeft - left)
      left = scroller.scrollLeft
      clearTimeout(timer)
      if (moved > FAST_SCROLL_STEP) timer = window.setTimeout(look, REST_MS)
      else startTransition(look)
    }
    scroller.addEventListener('scroll', follow, { passive: true })
    // The observer also calls this once at the start, after the layout, when measuring is cheap.
    const sizes = new ResizeObserver(look)
    sizes.observe(scroller)
    return () => {
      clearTimeout(timer)
      scroller.removeEventListener('scroll', follow)
      sizes.disconnect()
    }
  }, [scroller, look])
  const afterDrawn = isWhole ? Infinity : Math.ceil(innerWidth / USUAL_PITCH)
  return { firstNear: near[0], afterNear: near[1], afterDrawn, drawNearColumns: look }
}
