import type { ReactNode } from 'react'

export interface CollectionColumn<Row> {
  key: string
  /** Without one there is nothing to sort by, and no switch in the display menu. */
  header?: ReactNode
  cell: (row: Row) => ReactNode
  /** In pixels; of the first column its least width. */
  width?: number
  /** Stays in a narrow list. The first column always does. */
  core?: boolean
  /** People may hide it. Never the first column. */
  hideable?: boolean
  sortKey?: string
  align?: 'end'
  className?: string
  /** Holds controls of its own: clicks there don't reach the row. */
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
  /** A click on a header; the caller decides what follows. */
  onToggle: (sortKey: string) => void
  onFieldChange?: (sortKey: string) => void
  onDirectionChange?: (direction: 'asc' | 'desc') => void
}

export interface CollectionSelection<Row> {
  /** May hold rows that are not shown. */
  selectedIds: ReadonlySet<string>
  onChange: (selectedIds: Set<string>) => void
  isSelectable?: (row: Row) => boolean
  /** Names a row's checkbox. */
  getLabel?: (row: Row) => string
  allLabel?: string
}
