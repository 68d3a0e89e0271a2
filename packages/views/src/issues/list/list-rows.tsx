import { clamp } from '@quorvel/core/lib/clamp.ts'
import { useCallback, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { useFastScrollRange, type Range } from '../../windowing/use-windowed-range.ts'
import { GROUP_ROWS_ATTR } from './reveal-row.ts'
import { scrollAnchorShift } from './scroll-anchor-shift.ts'

/** The height of every row. Themes can change it. */
const LIST_ROW_HEIGHT = 'var(--issue-row-height, 2.25rem)'
/** The number of extra rows in the scroll direction: more than one wheel step needs, but few enough to render within a frame. */
const STRIDE = 12
const nothing = (): Range => [0, 0]

/** While rows are scrolled past the pointer, an overlay prevents hover effects, which would repaint each of them. */
const rowsClass = 'contain-strict in-data-swept:after:absolute in-data-swept:after:inset-0'

interface ListRowsProps {
  groupId: string
  ids: readonly string[]
  /** The number of rows that other groups show above these. */
  above: number
  /** Null until the list has mounted. */
  scroller: HTMLElement | null
  /** While true, the group can grow but doesn't shrink. */
  keepsRoom: boolean
  /** With `isFastScroll`, render only the title. */
  children: (index: number, isFastScroll: boolean) => ReactNode
}

/**
 * The rows of a group, of which only the visible ones are rendered. All have the same height, so the first render
 * already contains the right ones, even if a scroll position is restored.
 */
export function ListRows({ groupId, ids, above, scroller, keepsRoom, children }: ListRowsProps) {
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

  // Keeps the same rows visible when others are added or removed above them.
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
  // `range` still belongs to the old rows until the layout effect has corrected the scroll position.
  const shift = scrollAnchorShift(known, ids, range[0])
  const [from, to] = [clamp(range[0] + shift, 0, count), clamp(range[1] + shift, 0, count)]
  return (
    <div
      ref={rows}
      {...{ [GROUP_ROWS_ATTR]: groupId }}
      className={rowsClass}
      style={{ height: `calc(${room} * ${LIST_ROW_HEIGHT})` }}
    >
      {from > 0 && <div role="presentation" style={{ height: `calc(${from} * ${LIST_ROW_HEIGHT})` }} />}
      {Array.from({ length: to - from }, (_, index) => children(from + index, isFastScroll))}
    </div>
  )
}
