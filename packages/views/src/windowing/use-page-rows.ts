import { clamp } from '@quorvel/core/lib/clamp.ts'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { useWindowedRange, type Range } from './use-windowed-range.ts'

/** The number of rows in the first render, before the visible range is known. */
const FIRST_ROWS = 16

/**
 * Returns the range of rows to render in a long list that scrolls with its page. `list` is the element around the rows.
 * All rows must have the same height.
 */
export function usePageRows(list: HTMLElement | null, count: number, rowHeight: number): Range {
  const scroller = useMemo(() => list && (list.closest<HTMLElement>('[data-tab-scroll-root]') ?? document.body), [list])
  const find = useCallback(
    (within: HTMLElement, beyond: number): Range => {
      const top = within.getBoundingClientRect().top - (list?.getBoundingClientRect().top ?? 0)
      const from = clamp(Math.floor(top / rowHeight) - beyond, 0, count)
      return [from, clamp(Math.ceil((top + within.clientHeight) / rowHeight) + beyond, from, count)]
    },
    [list, count, rowHeight],
  )
  const [place, setPlace] = useState(0)
  useEffect(() => {
    if (!list || !scroller) return undefined
    // The list moves without scrolling if something above it changes its height.
    const sizes = new ResizeObserver(() => setPlace(list.getBoundingClientRect().top + scroller.scrollTop))
    for (const content of scroller.children) sizes.observe(content)
    return () => sizes.disconnect()
  }, [list, scroller])
  const [from, to] = useWindowedRange(scroller, find, () => [0, FIRST_ROWS], place)
  // The range can exceed a list that has just become shorter, until the effect updates it.
  return [Math.min(from, count), Math.min(to, count)]
}
