import type { ReactNode } from 'react'

export interface CollectionColumn<Row> {
  key: string
  /** Without a header the column can't be sorted by and isn't listed in the display menu. */
  header?: ReactNode
  cell: (row: Row) => ReactNode
  /** The width in pixels. For the first column, this is the minimum width. */
  width?: number
  /** Whether the column stays visible in a narrow list. The first column always does. */
  core?: boolean
  /** Whether the user can hide the column. Ignored for the first column. */
  hideable?: boolean
  sortKey?: string
  align?: 'end'
  className?: string
  /** Whether the cells contain controls. Clicks in them then don't open the row. */
  interactive?: boolean
}

export interface CollectionGroup<Row> {
  key: string
  label: ReactNode
  count?: number
  actions?: ReactNode
  rows: readonly Row[]
}

export interface CollectionSort {
  field: string
  direction: 'asc' | 'desc'
  /** Called on a click on a column header. */
  onToggle: (sortKey: string) => void
  onFieldChange?: (sortKey: string) => void
  onDirectionChange?: (direction: 'asc' | 'desc') => void
}

export interface CollectionSelection<Row> {
  /** May contain ids of rows that are not listed. */
  selectedIds: ReadonlySet<string>
  onChange: (selectedIds: Set<string>) => void
  isSelectable?: (row: Row) => boolean
  /** Accessible name of a row's checkbox. */
  getLabel?: (row: Row) => string
  allLabel?: string
}
