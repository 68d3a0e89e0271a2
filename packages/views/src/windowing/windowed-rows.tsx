import { cn } from '@quorvel/core/lib/cn.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { WindowedStack } from './windowed-stack.tsx'

interface WindowedRowsProps<Row> {
  rows: readonly Row[]
  /** The usual height of a row in pixels. Rows can differ from it. */
  rowHeight: number
  className?: string
  children: (row: Row) => ReactNode
}

/**
 * Renders only the visible rows of a list, because there can be thousands. Its scroller is the nearest ancestor with
 * `data-tab-scroll-root`. Each row is wrapped in a `div`, so use the roles `list` and `listitem` instead of `<ul>` and
 * `<li>`.
 */
export function WindowedRows<Row extends { id: string }>({
  rows,
  rowHeight,
  className,
  children,
}: WindowedRowsProps<Row>) {
  const [heights] = useState(() => new Map<string, number>())
  const keys = useMemo(() => rows.map(({ id }) => id), [rows])
  return (
    <div className={cn('[overflow-anchor:none]', className)}>
      <WindowedStack keys={keys} heights={heights} estimate={() => rowHeight} margin={200}>
        {(index) => children(rows[index]!)}
      </WindowedStack>
    </div>
  )
}
