import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useCallback, useMemo, useRef, useState, type ReactNode } from 'react'
import { useFastScrollRange, type Range } from '../../windowing/use-windowed-range.ts'
import { GROUP_ROWS_ATTR } from './reveal-row.ts'

/** The height of every row. Themes can change it. */
const LIST_ROW_HEIGHT = 'var(--issue-row-height, 2.25rem)'
/** The number of extra rows in the scroll direction: more than one wheel step needs, but few enough to render within a frame. */
const STRIDE = 12
const nothing = (): Range => [0, 0]

const spacer = (count: number) => <div role="presentation" style={{ height: `calc(${count} * ${LIST_ROW_HEIGHT})` }} />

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

  const place = useMemo(() => [above, ids], [above, ids])
  const { range, isFastScroll } = useFastScrollRange(scroller, find, nothing, place, STRIDE)
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  return (
    <div
      ref={rows}
      {...{ [GROUP_ROWS_ATTR]: groupId }}
      className={cn('contain-content', keepsRoom && '[overflow-anchor:none]')}
    >
      {spacer(from)}
      {Array.from({ length: to - from }, (_, index) => children(from + index, isFastScroll))}
      {spacer(room - to)}
    </div>
  )
}
