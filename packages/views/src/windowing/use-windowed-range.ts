import { useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

/** Items rendered beyond each edge, so that scrolling doesn't reveal blank space. */
const OVERSCAN = 12
/** After a jump, overscan items render only once scrolling has paused for this long. */
const REST_MS = 80

/** First index (inclusive) and last index (exclusive). */
export type Range = readonly [from: number, to: number]

/** Returns the visible range, extended by `beyond` items on each side. */
export type FindRange = (scroller: HTMLElement, beyond: number) => Range

const covers = (outer: Range, inner: Range) => outer[0] <= inner[0] && inner[1] <= outer[1]

export interface WindowedRange {
  range: Range
  /** True while jumps follow each other quickly, as with a dragged scrollbar. Render simplified items then. */
  isFastScroll: boolean
}

/** The range of a long list to render for the current scroll position. Correct from the first paint. */
export const useWindowedRange = (...list: Parameters<typeof useFastScrollRange>): Range =>
  useFastScrollRange(...list).range

/** Like `useWindowedRange`, and also reports fast scrolling, for items that are expensive to render. */
export function useFastScrollRange(
  scroller: HTMLElement | null,
  /** Must keep its identity until item positions change. */
  find: FindRange,
  first: () => Range,
  /** Change this value when the list has moved inside its scroller. */
  place?: unknown,
  /** Extra items rendered in the scroll direction, so that short scrolls need no render. */
  stride = 0,
): WindowedRange {
  const [drawn, setDrawn] = useState<WindowedRange>(() => ({ range: first(), isFastScroll: false }))
  const latest = useRef(drawn)
  useLayoutEffect(() => {
    if (!scroller) return undefined
    let [timer, jumpedAt] = [0, -Infinity]
    const draw = (range: Range, isFastScroll: boolean, doing = (act: () => void) => act()) => {
      const held = latest.current
      if (range[0] === held.range[0] && range[1] === held.range[1] && isFastScroll === held.isFastScroll) return
      latest.current = { range, isFastScroll }
      doing(() => setDrawn(latest.current))
    }
    const wanted = (isScrolled: boolean): Range => {
      const held = latest.current.range
      const [least, most] = [find(scroller, OVERSCAN), find(scroller, OVERSCAN + stride)]
      if (covers(held, least) && covers(most, held)) return held
      if (!isScrolled || held[0] === held[1]) return least
      return [least[0] < held[0] ? most[0] : least[0], least[1] > held[1] ? most[1] : least[1]]
    }
    const settle = () => draw(wanted(false), false)
    const follow = () => {
      clearTimeout(timer)
      const seen = find(scroller, 0)
      const [from, to] = latest.current.range
      const isJump = seen[0] < seen[1] && (seen[1] <= from || seen[0] >= to)
      const now = performance.now()
      const isFastScroll = now - jumpedAt < REST_MS && (isJump || latest.current.isFastScroll)
      if (isJump) jumpedAt = now
      const isBusy = isJump || isFastScroll
      if (isBusy) timer = window.setTimeout(settle, REST_MS)
      // Synchronous, because React would otherwise render the new rows one frame late.
      draw(isBusy ? seen : wanted(true), isFastScroll, flushSync)
    }
    settle()
    const sizes = new ResizeObserver(settle)
    sizes.observe(scroller)
    scroller.addEventListener('scroll', follow, { passive: true })
    return () => {
      clearTimeout(timer)
      sizes.disconnect()
      scroller.removeEventListener('scroll', follow)
    }
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- the visible range depends on `place`
  }, [scroller, find, place, stride])
  return drawn
}
