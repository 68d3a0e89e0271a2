import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { startTransition, useCallback, useLayoutEffect, useState } from 'react'

/** Pixels from one frame to the next. Nobody reads cards that fly by, and drawing them would hold up the scrolling. */
const FLYING = 150
const REST_MS = 80

/** The first column and the one after the last. */
type Range = readonly [from: number, to: number]

/** From one column to the next, until they can be measured. */
const USUAL_PITCH = 288

/** Before and after those that are seen. */
const MORE_COLUMNS = 3

const around = (left: number, width: number, pitch: number, more = MORE_COLUMNS): Range => [
  Math.max(0, Math.floor(left / pitch) - more),
  Math.ceil((left + width) / pitch) + more,
]

function nearColumns(scroller: HTMLElement): Range {
  const column = scroller.querySelector<HTMLElement>('[data-qv=board-column]')
  if (!column) return [0, 0]
  const pitch = column.offsetWidth + Number.parseFloat(getComputedStyle(scroller).columnGap)
  return around(scroller.scrollLeft, scroller.clientWidth, pitch)
}

/** The columns whose cards are drawn. What the page first paints is right already. */
export function useNearColumns(scroller: HTMLElement | null, firstLeft: number) {
  // Far from the start a guessed pitch may be off by a column or two.
  const [near, setNear] = useState(() => around(firstLeft, innerWidth, USUAL_PITCH, firstLeft > 0 ? MORE_COLUMNS : 0))
  const isPainted = useIsPainted()
  const look = useCallback(() => {
    const next: Range = scroller ? nearColumns(scroller) : [0, 0]
    setNear((held) => (held[0] === next[0] && held[1] === next[1] ? held : next))
  }, [scroller])
  useLayoutEffect(() => {
    if (!scroller || !isPainted) return undefined
    let [left, timer] = [scroller.scrollLeft, 0]
    const follow = () => {
      const moved = Math.abs(scroller.scrollLeft - left)
      left = scroller.scrollLeft
      clearTimeout(timer)
      if (moved > FLYING) timer = window.setTimeout(look, REST_MS)
      else startTransition(look)
    }
    scroller.addEventListener('scroll', follow, { passive: true })
    // It looks once by itself, when the page has been laid out anyway.
    const sizes = new ResizeObserver(look)
    sizes.observe(scroller)
    return () => {
      clearTimeout(timer)
      scroller.removeEventListener('scroll', follow)
      sizes.disconnect()
    }
  }, [scroller, isPainted, look])
  return { firstNear: near[0], afterNear: near[1], drawNearColumns: look }
}
