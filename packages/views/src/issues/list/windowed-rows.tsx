import { clamp } from '@quorvel/core/lib/clamp.ts'
import { useCallback, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { useFastScrollRange, type Range } from '../../windowing/use-windowed-range.ts'
import { GROUP_ROWS_ATTR } from './reveal-row.ts'
import { scrollAnchorShift } from './scroll-anchor-shift.ts'

/** Of every row. Themes may set another one. */
const ROW_HEIGHT = 'var(--issue-row-height, 2.25rem)'
/** Of rows: more than a notch of the wheel brings in, and few enough to be drawn within a frame. */
const STRIDE = 12
const nothing = (): Range => [0, 0]

/** Covered while they are swept past the pointer, or each of them would light up and be painted again on its way. */
const look = 'contain-strict in-data-swept:after:absolute in-data-swept:after:inset-0'

interface WindowedRowsProps {
  groupId: string
  ids: readonly string[]
  /** How many rows other groups show above these. */
  above: number
  /** Null until the list is on the page. */
  scroller: HTMLElement | null
  /** While set, the group may grow and never shrinks. */
  keepsRoom: boolean
  /** At a rush nobody reads more of a row than its title. */
  children: (index: number, isFastScroll: boolean) => ReactNode
}

/**
 * The rows of one group, of which only those are drawn that can be seen. All are equally high, so their places are known before anything
 * is painted, also in a list that comes back to where it was left.
 */
export function WindowedRows({ groupId, ids, above, scroller, keepsRoom, children }: WindowedRowsProps) {
  const count = ids.length
  const rows = useRef<HTMLDivElement>(null)
  const [held, setHeld] = useState(count)
  const room = keepsRoom ? Math.max(held, count) : count
  if (room !== held) setHeld(room)
  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number): Range => {
      const { offsetTop, offsetHeight } = rows.current!
      const height = offsetHeight / room
      const rowAt = (offset: number) => clamp(offset / height, 0, count)
      const seen = [
        rowAt(scrollTop - offsetTop - beyond * height),
        rowAt(scrollTop - offsetTop + clientHeight + beyond * height),
      ]
      return [Math.floor(seen[0]!), Math.ceil(seen[1]!)]
    },
    [count, room],
  )

  // Whoever reads far down keeps the same rows before their eyes, however many come or go above them.
  const [known, setKnown] = useState(ids)
  useLayoutEffect(() => {
    if (known === ids) return
    setKnown(ids)
    if (!scroller || keepsRoom) return
    const { offsetTop, offsetHeight } = rows.current!
    const height = offsetHeight / room
    const shift = scrollAnchorShift(known, ids, Math.ceil((scroller.scrollTop - offsetTop) / height))
    if (shift !== 0) scroller.scrollBy(0, shift * height)
  }, [known, ids, scroller, keepsRoom, room])

  const place = useMemo(() => [above, ids], [above, ids])
  const { range, isFastScroll } = useFastScrollRange(scroller, find, nothing, place, STRIDE)
  // Until the effects have seen the new order.
  const shift = scrollAnchorShift(known, ids, range[0])
  const [from, to] = [clamp(range[0] + shift, 0, count), clamp(range[1] + shift, 0, count)]
  return (
    <div
      ref={rows}
      {...{ [GROUP_ROWS_ATTR]: groupId }}
      className={look}
      style={{ height: `calc(${room} * ${ROW_HEIGHT})` }}
    >
      {from > 0 && <div role="presentation" style={{ height: `calc(${from} * ${ROW_HEIGHT})` }} />}
      {Array.from({ length: to - from }, (_, index) => children(from + index, isFastScroll))}
    </div>
  )
}
