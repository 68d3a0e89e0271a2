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

const isSame = (a: Range, b: Range) => a[0] === b[0] && a[1] === b[1]

/** Which items of a long list are to be drawn while its scroller moves. What the page first paints is right already. */
export function useWindowedRange(
  scroller: HTMLElement | null,
  /** The same function until the items have other places. */
  find: FindRange,
  first: Range | (() => Range),
  /** Another value tells that the whole list was moved inside its scroller. */
  place?: unknown,
): Range {
  const [range, setRange] = useState(first)
  const drawn = useRef(range)
  useLayoutEffect(() => {
    if (!scroller) return undefined
    let timer = 0
    const draw = (next: Range) => {
      if (isSame(drawn.current, next)) return
      drawn.current = next
      setRange(next)
    }
    const settle = () => draw(find(scroller, OVERSCAN))
    const follow = () => {
      clearTimeout(timer)
      const seen = find(scroller, 0)
      const [from, to] = drawn.current
      const isJump = seen[0] < seen[1] && (seen[1] <= from || seen[0] >= to)
      if (isJump) timer = window.setTimeout(settle, REST_MS)
      const next = isJump ? seen : find(scroller, OVERSCAN)
      // At once: left to itself, React would draw the new rows one frame after the scroll.
      if (!isSame(drawn.current, next)) flushSync(() => draw(next))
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
  }, [scroller, find, place])
  return range
}
