import { useCallback, type ReactNode } from 'react'
import { useWindowedRange, type Range } from '../../common/use-windowed-range.ts'
import { HEADER_HEIGHT } from './collection-items.ts'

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

/** What to draw at a scroll offset. */
function windowAt(starts: Float64Array, scrollTop: number, height: number, beyond: number): Range {
  const count = starts.length - 1
  const from = Math.max(0, itemAt(starts, scrollTop) - beyond)
  const to = Math.min(count, itemAt(starts, scrollTop + height - HEADER_HEIGHT) + 1 + beyond)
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
  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number) => windowAt(starts, scrollTop, clientHeight, beyond),
    [starts],
  )
  const range = useWindowedRange(scroller, find, () => windowAt(starts, initialOffset, window.innerHeight, 0))

  // Until the effect has seen a list that became shorter.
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
