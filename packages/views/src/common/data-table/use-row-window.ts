import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useMemo, useRef, useState } from 'react'
import { useRushingRange, type Range } from '../use-windowed-range.ts'
import { windowAt } from '../window-at.ts'

interface RowWindowInput<Row> {
  rows: readonly Row[]
  /** Null until the table is on the page. */
  scroller: HTMLElement | null
  headerHeight: number
  /** How high a row is before it has been measured. */
  heightOf: (row: Row) => number
  overscan: number
  initialOffset: number
}

/** Which rows of a long table are drawn, and how much room the others take. */
export function useRowWindow<Row extends { id: string }>({
  rows,
  scroller,
  headerHeight,
  heightOf,
  overscan,
  initialOffset,
}: RowWindowInput<Row>) {
  const [measured, setMeasured] = useState<ReadonlyMap<string, number>>(new Map())
  const starts = useMemo(() => {
    const next = new Float64Array(rows.length + 1)
    // Counted by hand, as it runs over all rows whenever a page of them arrives.
    for (let index = 0; index < rows.length; index += 1) {
      const row = rows[index]!
      next[index + 1] = next[index]! + ((measured.size > 0 && measured.get(row.id)) || heightOf(row))
    }
    return next
  }, [rows, measured, heightOf])

  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number) =>
      windowAt(starts, scrollTop, scrollTop + clientHeight - headerHeight, Math.min(beyond, overscan)),
    [starts, headerHeight, overscan],
  )
  const first = (): Range => windowAt(starts, initialOffset, initialOffset + window.innerHeight, 0)
  const { range, isRushing } = useRushingRange(scroller, find, first)

  const latest = useLatest({ rows, starts })
  const observer = useRef<ResizeObserver>(null)
  const measure = useCallback(
    (element: HTMLTableRowElement | null) => {
      if (!element) return undefined
      const sizes = (observer.current ??= new ResizeObserver((entries) => {
        const { rows: all, starts: known } = latest.current
        const others = entries.flatMap(({ target, borderBoxSize: [box] }): [string, number][] => {
          const index = Number((target as HTMLElement).dataset['index'])
          const row = all[index]
          if (!row || !target.isConnected) return []
          const isKnown = Math.abs(known[index + 1]! - known[index]! - box!.blockSize) < 1
          return isKnown ? [] : [[row.id, box!.blockSize]]
        })
        if (others.length > 0) setMeasured((held) => new Map([...held, ...others]))
      }))
      sizes.observe(element)
      return () => sizes.unobserve(element)
    },
    [latest],
  )

  // Until the effect has seen a table that became shorter.
  const count = rows.length
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  return { from, to, before: starts[from]!, after: starts[count]! - starts[to]!, starts, measure, isRushing }
}
