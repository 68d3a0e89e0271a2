import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useCallback, useMemo, useRef, useState } from 'react'
import { commonStart } from '../../windowing/common-start.ts'
import { useFastScrollRange, type Range } from '../../windowing/use-windowed-range.ts'
import { windowAt } from '../../windowing/window-at.ts'

interface RowWindowInput<Row> {
  rows: readonly Row[]
  /** Null until the table is mounted. */
  scroller: HTMLElement | null
  headerHeight: number
  /** The estimated height of a row that hasn't been measured. */
  heightOf: (row: Row) => number
  overscan: number
  initialOffset: number
}

/** Returns the offset of each row, followed by the total height. Rows before a newly loaded page keep their offsets. */
function createStarts<Row>(heightOf: (row: Row) => number) {
  let held: { rows: readonly Row[]; starts: Float64Array } = { rows: [], starts: new Float64Array(1) }
  return (rows: readonly Row[]): Float64Array => {
    const kept = commonStart(held.rows, rows)
    const starts = new Float64Array(rows.length + 1)
    starts.set(held.starts.subarray(0, kept + 1))
    for (let index = kept; index < rows.length; index += 1) starts[index + 1] = starts[index]! + heightOf(rows[index]!)
    held = { rows, starts }
    return starts
  }
}

/** The rendered range of a long table, and the space reserved for the other rows. */
export function useRowWindow<Row extends { id: string }>({
  rows,
  scroller,
  headerHeight,
  heightOf,
  overscan,
  initialOffset,
}: RowWindowInput<Row>) {
  const [measured, setMeasured] = useState<ReadonlyMap<string, number>>(new Map())
  const startsOf = useMemo(
    () => createStarts((row: Row) => measured.get(row.id) ?? heightOf(row)),
    [measured, heightOf],
  )
  const starts = useMemo(() => startsOf(rows), [startsOf, rows])

  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number) =>
      windowAt(starts, scrollTop, scrollTop + clientHeight - headerHeight, Math.min(beyond, overscan)),
    [starts, headerHeight, overscan],
  )
  const first = (): Range => windowAt(starts, initialOffset, initialOffset + window.innerHeight, 0)
  const { range, isFastScroll } = useFastScrollRange(scroller, find, first)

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

  // The range can exceed a table that has just become shorter, until the effect runs.
  const count = rows.length
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  return { from, to, before: starts[from]!, after: starts[count]! - starts[to]!, starts, measure, isFastScroll }
}
