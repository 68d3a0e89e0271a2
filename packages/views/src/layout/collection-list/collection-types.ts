import type { ReactNode } from 'react'

export interface CollectionColumn<Row> {
  key: string
  /** Without a header the column can't be sorted by and isn't listed in the display menu. */
  header?: ReactNode
  cell: (row: Row) => ReactNode
  /** In pixels. The minimum width in the case of the first column. */
  width?: number
  /** Remains visible in a narrow list, as the first column always does. */
  core?: boolean
  /** Can be hidden by the person. Ignored for the first column. */
  hideable?: boolean
  sortKey?: string
  align?: 'end'
  className?: string
  /** Contains controls, so clicks in this cell don't activate the row. */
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
