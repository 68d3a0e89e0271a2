import {
  columnPinningFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  constructRow,
  createSortedRowModel,
  metaHelper,
  rowSelectionFeature,
  rowSortingFeature,
  sortFns,
  tableFeatures,
  type Column,
  type ColumnDef,
  type Row,
  type RowData,
  type RowModel,
  type Table,
  type TableFeatures,
} from '@tanstack/react-table'
import { mapGrowing } from '../../windowing/common-start.ts'

export interface DataTableColumnMeta {
  /** Fills the remaining width until the person resizes the column. */
  grow?: boolean
  /** The column's accessible name, for headers that are not plain text. */
  label?: string
  /** Whether the column has a fixed width. */
  isFixed?: boolean
}

/**
 * Like the library's core row model, but reuses the rows of unchanged records: when another page of a long list
 * arrives, the thousands of earlier rows are not rebuilt.
 */
function keepingRows(table: Table<TableFeatures, RowData>): () => RowModel<TableFeatures, RowData> {
  const made = new WeakMap<object, Row<TableFeatures, RowData>>()
  const rowsOf = mapGrowing((original: RowData, index) => {
    const id = table.getRowId(original, index)
    const row = made.get(original as object) ?? constructRow(table, id, original, index, 0)
    made.set(original as object, row)
    row.id = id
    row.index = index
    return row
  })
  let model: RowModel<TableFeatures, RowData> | undefined
  return () => {
    const rows = rowsOf(table.options.data)
    if (model?.rows === rows) return model
    let byId: Record<string, Row<TableFeatures, RowData>> | undefined
    model = {
      rows,
      flatRows: rows,
      get rowsById() {
        return (byId ??= Object.fromEntries(rows.map((row) => [row.id, row])))
      },
    }
    return model
  }
}

/** The table features used in this application. Pass it to `useTable`. */
export const dataTableFeatures = tableFeatures({
  columnPinningFeature,
  columnSizingFeature,
  columnVisibilityFeature,
  rowSelectionFeature,
  rowSortingFeature,
  coreRowModel: keepingRows,
  sortedRowModel: createSortedRowModel(),
  sortFns,
  columnMeta: metaHelper<DataTableColumnMeta>(),
  tableMeta: metaHelper<object>(),
})

type Features = typeof dataTableFeatures
export type DataTableModel<Data extends RowData> = Omit<Table<Features, Data>, 'store'>
export type DataTableColumn<Data extends RowData> = Column<Features, Data>
export type DataTableColumnDef<Data extends RowData> = ColumnDef<Features, Data>
export type DataTableRow<Data extends RowData> = Row<Features, Data>

export const metaOf = <Data extends RowData>({ columnDef }: DataTableColumn<Data>): DataTableColumnMeta | undefined =>
  columnDef.meta
