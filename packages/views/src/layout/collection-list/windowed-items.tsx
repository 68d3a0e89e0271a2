import { useEffect, useLayoutEffect, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { HEADER_HEIGHT } from './collection-items.ts'

/** Items drawn beyond each edge, so that a scroll shows something before the page has caught up. */
const OVERSCAN = 12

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

/** What to draw at a scroll offset: the first item, and the one after the last. */
export function windowAt(starts: Float64Array, scrollTop: number, height: number): [from: number, to: number] {
  const count = starts.length - 1
  const from = Math.max(0, itemAt(starts, scrollTop) - OVERSCAN)
  const to = Math.min(count, itemAt(starts, scrollTop + height - HEADER_HEIGHT) + 1 + OVERSCAN)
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
  useLayoutEffect(() => {
    if (scroller) setRange(unlessSame(windowAt(starts, scroller.scrollTop, scroller.clientHeight)))
  }, [starts, scroller])
  useEffect(() => {
    if (!scroller) return undefined
    const follow = () => setRange(unlessSame(windowAt(starts, scroller.scrollTop, scroller.clientHeight)))
    // At once: left to itself, the new rows would come one frame after the scroll.
    const onScroll = () => flushSync(follow)
    const sizes = new ResizeObserver(follow)
    sizes.observe(scroller)
    scroller.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', onScroll)
    }
  }, [starts, scroller])

  // Until the effects above have seen a list that became shorter.
  const count = starts.length - 1
  const [from, to] = range.map((index) => Math.min(index, count)) as [number, number]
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
  (next: [number, number]) =>
  (current: [number, number]): [number, number] =>
    current[0] === next[0] && current[1] === next[1] ? current : next
