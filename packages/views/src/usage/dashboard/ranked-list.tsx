import { cn } from '@quorvel/core/lib/cn.ts'
import { useState, type ReactNode } from 'react'

/** Returns the first rows of a ranking until the user expands it. */
export function useTopRows<Row>(rows: readonly Row[], limit: number) {
  const [showsAll, setShowsAll] = useState(false)
  return {
    listed: showsAll ? rows : rows.slice(0, limit),
    showsAll,
    canFold: rows.length > limit,
    toggle: () => setShowsAll(!showsAll),
    fold: () => setShowsAll(false),
  }
}

export interface RankedColumn {
  key: string
  label: string
}

export interface RankedListProps {
  name: string
  /** The heading of the first column, such as "Agent". */
  subject: string
  columns: readonly RankedColumn[]
  sortKey: string
  hideHeader?: boolean
  children: ReactNode
}

/** A ranking with a bar and numbers in each row. It can be scrolled sideways if there isn't enough space. */
export const RankedList = ({ name, subject, columns, sortKey, hideHeader = false, children }: RankedListProps) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- makes it scrollable with the keyboard
  <div role="region" aria-label={name} tabIndex={0} className="-mx-4 overflow-x-auto outline-offset-[-2px]">
    <div className="px-2" style={{ minWidth: `${20 + 5 * columns.length}rem` }}>
      {!hideHeader && (
        <div className={cn(rowGrid, 'h-8 text-caption text-muted-foreground')}>
          <span>{subject}</span>
          <span />
          <Figures columns={columns} sortKey={sortKey} valueOf={({ label }) => label} />
        </div>
      )}
      <ul aria-label={name}>{children}</ul>
    </div>
  </div>
)

const rowGrid =
  'flex items-center gap-4 rounded-sm px-2 [&>:nth-child(1)]:w-56 [&>:nth-child(1)]:flex-none [&>:nth-child(2)]:min-w-16 [&>:nth-child(2)]:flex-1'

interface FiguresProps {
  columns: readonly RankedColumn[]
  sortKey: string
  valueOf: (column: RankedColumn) => ReactNode
}

const Figures = ({ columns, sortKey, valueOf }: FiguresProps) =>
  columns.map((column) => (
    <span
      key={column.key}
      className={cn(
        'w-18 flex-none text-right tabular-nums',
        column.key === sortKey ? 'font-medium text-foreground' : 'text-muted-foreground',
      )}
    >
      {valueOf(column)}
    </span>
  ))

export interface RankedRowProps extends FiguresProps {
  identity: ReactNode
  bar: ReactNode
  className?: string
}

export const RankedRow = ({ identity, bar, className, ...figures }: RankedRowProps) => (
  <li className={cn(rowGrid, 'min-h-11 py-1.5 text-body hover:bg-surface-hover', className)}>
    <div className="flex min-w-0 items-center gap-2">{identity}</div>
    <div>{bar}</div>
    <Figures {...figures} />
  </li>
)

export interface RankedBarProps {
  value: number
  /** The value at which the bar is full. If undefined, there is no bar. */
  max: number
  color?: string
  children?: ReactNode
  label?: string
}

export const RankedBar = ({ value, max, color, children, label }: RankedBarProps) =>
  max > 0 && (
    <div
      {...(label && { role: 'img', 'aria-label': label, title: label })}
      className="flex h-2 overflow-hidden rounded-xs"
      style={{ width: `${Math.min(100, (value / max) * 100)}%`, background: color }}
    >
      {children}
    </div>
  )
