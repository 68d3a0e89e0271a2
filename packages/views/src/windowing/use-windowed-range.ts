import { useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

/** Items drawn beyond each edge, so that a scroll shows something before the page has caught up. */
const OVERSCAN = 12
/** After a jump they follow once the list rests: at the pace of a dragged scrollbar nobody would see them. */
const REST_MS = 80

/** The first item and the one after the last. */
export type Range = readonly [from: number, to: number]

/** Which items can be seen at the moment, and how many more of them count beyond each edge. */
export type FindRange = (scroller: HTMLElement, beyond: number) => Range

const covers = (outer: Range, inner: Range) => outer[0] <= inner[0] && inner[1] <= outer[1]

export interface WindowedRange {
  range: Range
  /** One jump follows the other, as under a dragged scrollbar: there is time for a glance at each item, and to draw no more than that. */
  isFastScroll: boolean
}

/** Which items of a long list are to be drawn while its scroller moves. What the page first paints is right already. */
export const useWindowedRange = (...list: Parameters<typeof useFastScrollRange>): Range =>
  useFastScrollRange(...list).range

/** The same for items that cost much to draw. */
export function useFastScrollRange(
  scroller: HTMLElement | null,
  /** The same function until the items have other places. */
  find: FindRange,
  first: () => Range,
  /** Another value tells that the whole list was moved inside its scroller. */
  place?: unknown,
  /** So many more are drawn ahead of a scroll, which then goes that far without anything being drawn or painted. */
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
      // At once: left to itself, React would draw the new rows one frame after the scroll.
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
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- what is seen depends on it
  }, [scroller, find, place, stride])
  return drawn
}
