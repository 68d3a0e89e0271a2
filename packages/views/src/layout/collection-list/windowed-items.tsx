import { useCallback, type ReactNode } from 'react'
import { useWindowedRange } from '../../windowing/use-windowed-range.ts'
import { windowAt } from '../../windowing/window-at.ts'
import { HEADER_HEIGHT } from './collection-items.ts'

interface WindowedItemsProps {
  /** The offset of each item, followed by the total height. */
  starts: Float64Array
  scroller: HTMLElement | null
  initialOffset: number
  children: (index: number) => ReactNode
}

/** Renders the visible items and reserves space for the others. All heights are known, so nothing is measured. */
export function WindowedItems({ starts, scroller, initialOffset, children }: WindowedItemsProps) {
  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number) =>
      windowAt(starts, scrollTop, scrollTop + clientHeight - HEADER_HEIGHT, beyond),
    [starts],
  )
  const range = useWindowedRange(scroller, find, () =>
    windowAt(starts, initialOffset, initialOffset + window.innerHeight, 0),
  )

  // The range can exceed a list that has just become shorter, until the effect runs.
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
