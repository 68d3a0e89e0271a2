import { useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { HEADER_HEIGHT } from './collection-items.ts'

/** Items drawn beyond each edge, so that a scroll shows something before the page has caught up. */
const OVERSCAN = 12
/** After a jump they follow once the list rests: at the pace of a dragged scrollbar nobody would see them. */
const REST_MS = 80

/** The first item that ends below an offset. */
function itemAt(starts: Float64Array, offset: number): number {
  let [low, high] = [0, starts.length - 1]
  while (low < high) {
    const middle = (low + high) >> 1
    if (starts[middle + 1]! > offset) high = middle
    else low = middle + 1
  }
  return low
}

/** The first item and the one after the last. */
type Range = readonly [from: number, to: number]

/** What to draw at a scroll offset. */
export function windowAt(starts: Float64Array, scrollTop: number, height: number, overscan = OVERSCAN): Range {
  const count = starts.length - 1
  const from = Math.max(0, itemAt(starts, scrollTop) - overscan)
  const to = Math.min(count, itemAt(starts, scrollTop + height - HEADER_HEIGHT) + 1 + overscan)
  return [Math.min(from, to), to]
}

interface WindowedItemsProps {
  /** Where each item begins, and last where they end. */
  starts: Float64Array
  scroller: HTMLElement | null
  initialOffset: number
  children: (index: number) => ReactNode
}

/** Draws the items on show and keeps the room of the others. All heights are known, so nothing is measured. */
export function WindowedItems({ starts, scroller, initialOffset, children }: WindowedItemsProps) {
  const [range, setRange] = useState(() => windowAt(starts, initialOffset, window.innerHeight))
  const height = useRef(0)
  useLayoutEffect(() => {
    if (!scroller) return
    height.current = scroller.clientHeight
    setRange(unlessSame(windowAt(starts, scroller.scrollTop, height.current)))
  }, [starts, scroller])
  useEffect(() => {
    if (!scroller) return undefined
    let timer = 0
    const settle = () => setRange(unlessSame(windowAt(starts, scroller.scrollTop, height.current)))
    const follow = () => {
      clearTimeout(timer)
      const at = scroller.scrollTop
      const [first, last] = windowAt(starts, at, height.current, 0)
      // At once: left to itself, React would draw the new rows one frame after the scroll.
      flushSync(() =>
        setRange((current) => {
          const isJump = last <= current[0] || first >= current[1]
          if (!isJump) return unlessSame(windowAt(starts, at, height.current))(current)
          timer = window.setTimeout(settle, REST_MS)
          return [first, last]
        }),
      )
    }
    const sizes = new ResizeObserver(() => {
      height.current = scroller.clientHeight
      settle()
    })
    sizes.observe(scroller)
    scroller.addEventListener('scroll', follow, { passive: true })
    return () => {
      clearTimeout(timer)
      sizes.disconnect()
      scroller.removeEventListener('scroll', follow)
    }
  }, [starts, scroller])

  // Until the effects above have seen a list that became shorter.
  const count = starts.length - 1
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  const [before, after] = [starts[from]!, starts[count]! - starts[to]!]
  return (
    <>
      {before > 0 && <div role="presentation" style={{ height: before }} />}
      {Array.from({ length: to - from }, (_, index) => children(from + index))}
      {after > 0 && <div role="presentation" style={{ height: after }} />}
    </>
  )
}

const unlessSame =
  (next: Range) =>
  (current: Range): Range =>
    current[0] === next[0] && current[1] === next[1] ? current : next
