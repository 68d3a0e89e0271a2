import { clamp } from '@quorvel/core/lib/clamp.ts'
import { useTable, type SortingState } from '@tanstack/react-table'
import { useMemo, useState, type ReactNode } from 'react'
import { DataTable, type DataTableProps } from '../../layout/data-table/data-table.tsx'
import {
  dataTableFeatures,
  type DataTableColumnDef,
  type DataTableRow,
} from '../../layout/data-table/data-table-model.ts'
import { compareSortKeys, isNumeric, sortKeyOf, textWidth, type SortKey } from './cell-values.ts'
import { SortHeader } from './sort-header.tsx'

const SAMPLE_ROWS = 200
const HEADER_FONT_PX = 12
const BODY_FONT_PX = 14
const SORT_ICON_ROOM = 20
const CELL_PADDING = 17
const MIN_COLUMN_WIDTH = 80
const MAX_COLUMN_WIDTH = 420
const MIN_NUMBER_COLUMN_WIDTH = 48
/** Leaves space for the counts below a narrow table. */
const MIN_TABLE_WIDTH = 320
/** Prevents the scrollbar from covering the last column. */
const SCROLLBAR_SLACK = 18
const ROW_NUMBER_COLUMN = 'row-number'
const columnPinning = { start: [ROW_NUMBER_COLUMN], end: [] }

/** The texts of a row and its index in the complete table. Missing cells are empty. */
export interface SortableRow {
  index: number
  cells: readonly string[]
}

export interface ColumnDescription {
  width: number
  numeric: boolean
}

/** Returns the initial width of each column and whether it contains numbers. Only reads the first rows. */
export function describeColumns(header: readonly string[], rows: readonly (readonly string[])[]): ColumnDescription[] {
  const sample = rows.slice(0, SAMPLE_ROWS)
  return header.map((title, column) => {
    const texts = sample.map((row) => row[column] ?? '')
    const widths = texts.map((text) => textWidth(text, BODY_FONT_PX))
    const widest = Math.max(textWidth(title, HEADER_FONT_PX) + SORT_ICON_ROOM, ...widths)
    return {
      width: clamp(Math.ceil(widest + CELL_PADDING), MIN_COLUMN_WIDTH, MAX_COLUMN_WIDTH),
      numeric: isNumeric(texts),
    }
  })
}

const rowNumberWidth = (rowCount: number): number =>
  Math.max(MIN_NUMBER_COLUMN_WIDTH, Math.ceil(String(rowCount).length * 0.64 * BODY_FONT_PX) + CELL_PADDING)

function createComparison(column: number) {
  const keys = new WeakMap<SortableRow, SortKey>()
  const keyOf = (row: SortableRow) => {
    const known = keys.get(row)
    if (known !== undefined) return known
    const key = sortKeyOf(row.cells[column] ?? '')
    keys.set(row, key)
    return key
  }
  return (one: DataTableRow<SortableRow>, other: DataTableRow<SortableRow>) =>
    compareSortKeys(keyOf(one.original), keyOf(other.original))
}

interface SortableTableProps extends Pick<DataTableProps<SortableRow>, 'emptyMessage' | 'virtualRowHeight'> {
  header: readonly string[]
  columns: readonly ColumnDescription[]
  /** The visible rows, after filtering. */
  rows: readonly SortableRow[]
  /** The number of rows in the complete table, which determines the width of the row numbers. */
  rowCount: number
  minColumnWidth: number
  renderCell: (row: SortableRow, column: number, numeric: boolean) => ReactNode
  /** Aligns cells at the top, for texts with several lines. */
  alignTop?: boolean
  /** Centres the table and makes it only as wide as its columns. */
  centred?: boolean
  footer: ReactNode
}

/** A table with sortable and resizable columns. Renders only the visible rows. */
export function SortableTable({
  header,
  columns: descriptions,
  rows,
  rowCount,
  minColumnWidth,
  renderCell,
  alignTop = false,
  centred = false,
  footer,
  ...props
}: SortableTableProps) {
  const [sorting, setSorting] = useState<SortingState>([])
  const columns = useMemo<DataTableColumnDef<SortableRow>[]>(
    () => [
      {
        id: ROW_NUMBER_COLUMN,
        header: '#',
        size: rowNumberWidth(rowCount),
        meta: { isFixed: true },
        enableSorting: false,
        cell: ({ row }) => (
          <span className="block text-right text-caption leading-[1.375rem] text-faint-foreground tabular-nums">
            {row.original.index + 1}
          </span>
        ),
      },
      ...header.map((title, column): DataTableColumnDef<SortableRow> => {
        const { width, numeric } = descriptions[column]!
        return {
          id: `c${column}`,
          accessorFn: ({ cells }) => cells[column] || undefined,
          header: ({ column: model }) => (
            <SortHeader
              title={title}
              numeric={numeric}
              sorted={model.getIsSorted() || undefined}
              onToggle={model.getToggleSortingHandler()!}
            />
          ),
          meta: { label: title },
          size: width,
          minSize: minColumnWidth,
          sortFn: createComparison(column),
          sortUndefined: 'last',
          cell: ({ row }) => renderCell(row.original, column, numeric),
        }
      }),
    ],
    [header, descriptions, rowCount, minColumnWidth, renderCell],
  )
  const table = useTable({
    features: dataTableFeatures,
    data: rows,
    columns,
    getRowId: ({ index }) => String(index),
    state: { sorting, columnPinning },
    onSortingChange: setSorting,
  })
  return (
    <div
      className="mx-auto flex min-h-0 w-full flex-1 flex-col bg-background"
      style={centred ? { maxWidth: Math.max(table.getTotalSize() + SCROLLBAR_SLACK, MIN_TABLE_WIDTH) } : undefined}
    >
      <DataTable
        table={table}
        virtualizeRows
        getRowProps={alignTop ? topRow : undefined}
        className="flex-1"
        {...props}
      />
      {footer}
    </div>
  )
}

const topRow = () => ({ className: '[&>td]:content-start [&>td]:py-2' })
