import { cn } from '@quorvel/core/lib/cn.ts'
import { flexRender, type RowData } from '@tanstack/react-table'
import {
  cloneElement,
  memo,
  type ComponentProps,
  type ComponentType,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type Ref,
} from 'react'
import { getCellStyle } from './column-sizes.ts'
import type { DataTableColumn, DataTableRow } from './data-table-model.ts'

/** What the table adds to each row that it draws, so that it can be measured. */
export interface DataTableRowAttributes {
  'data-index'?: number
  ref?: Ref<HTMLTableRowElement>
}

export interface DataTableRowProps<Data extends RowData>
  extends ComponentProps<'tr'>, Record<`data-${string}`, unknown> {
  row: DataTableRow<Data>
}

export interface DataTableRowOptions<Data extends RowData> {
  /** A click, also one with the middle button. */
  onRowClick?: (row: DataTableRow<Data>, event: MouseEvent<HTMLElement>) => void
  /** A row of its own kind: a `<tr>`, or nothing for the usual one. */
  renderRow?: (row: DataTableRow<Data>) => ReactElement<DataTableRowAttributes> | null
  getRowProps?: (row: DataTableRow<Data>) => ComponentProps<'tr'>
  /** Draws the `<tr>` around the cells, for rows that follow something of their own. */
  rowComponent?: ComponentType<DataTableRowProps<Data>>
  /** As much of a row as can be read while the table rushes by: a `<tr>` as high as the row. */
  renderPassing?: (row: DataTableRow<Data>) => ReactElement
}

export interface DataTableBodyProps<Data extends RowData> extends DataTableRowOptions<Data> {
  rows: readonly DataTableRow<Data>[]
  /** Which of them are drawn. */
  from: number
  to: number
  /** The room of those before and after, in pixels. */
  before: number
  after: number
  isFastScroll: boolean
  columns: readonly DataTableColumn<Data>[]
  /** Ids of the columns with a width of their own. */
  sized: string
  selection: Readonly<Record<string, boolean>>
  /** What cells read beside their row. */
  meta: object | undefined
  measure?: Ref<HTMLTableRowElement>
  emptyMessage: ReactNode
  /** Somebody drags a column's edge: its width reaches the cells without them. */
  isResizing: boolean
}

function DataTableBody<Data extends RowData>({
  rows,
  from,
  to,
  before,
  after,
  columns,
  selection,
  measure,
  emptyMessage,
  renderRow,
  renderPassing,
  isFastScroll,
  isResizing: _isResizing,
  ...shared
}: DataTableBodyProps<Data>) {
  const width = columns.length
  return (
    <tbody data-slot="table-body" className="block bg-inherit">
      {rows.length === 0 && (
        <tr className="flex">
          <td colSpan={width} className="h-24 flex-1 content-center text-center text-body text-muted-foreground">
            {emptyMessage}
          </td>
        </tr>
      )}
      <Spacer height={before} width={width} />
      {rows.slice(from, to).map((row, index) => {
        const place = from + index
        const own = renderRow?.(row)
        if (own) return cloneElement(own, { key: row.id, ...(measure && { 'data-index': place, ref: measure }) })
        if (isFastScroll && renderPassing) return cloneElement(renderPassing(row), { key: row.id })
        return (
          <BodyRow
            key={row.id}
            data-index={measure ? place : undefined}
            isSelected={selection[row.id] === true}
            {...{ row, columns, measure, ...shared }}
          />
        )
      })}
      <Spacer height={after} width={width} />
    </tbody>
  )
}

/** Stands still while a column's edge is dragged. */
export const MemoizedDataTableBody = memo(
  DataTableBody,
  (_before, { isResizing }) => isResizing,
) as typeof DataTableBody

const Spacer = ({ height, width }: { height: number; width: number }) =>
  height > 0 && (
    <tr aria-hidden className="block">
      <td colSpan={width} className="block" style={{ height }} />
    </tr>
  )

interface BodyRowProps<Data extends RowData>
  extends Pick<DataTableRowOptions<Data>, 'onRowClick' | 'getRowProps' | 'rowComponent'>, CellsProps<Data> {
  isSelected: boolean
  'data-index': number | undefined
  measure: Ref<HTMLTableRowElement> | undefined
}

function DrawnRow<Data extends RowData>({
  isSelected,
  'data-index': index,
  measure,
  onRowClick,
  getRowProps,
  rowComponent: Row = PlainRow,
  ...cells
}: BodyRowProps<Data>) {
  const { row } = cells
  const { className, ...props } = getRowProps?.(row) ?? {}
  return (
    <Row
      row={row}
      ref={measure}
      data-slot="table-row"
      data-index={index}
      data-state={isSelected ? 'selected' : undefined}
      {...props}
      className={cn(look, onRowClick && 'cursor-pointer', className)}
      onClick={(event) => {
        if (!event.defaultPrevented && isOnRow(event)) onRowClick?.(row, event)
      }}
      onAuxClick={(event) => {
        if (!onRowClick || event.button !== 1 || event.defaultPrevented || !isOnRow(event)) return
        event.preventDefault()
        onRowClick(row, event)
      }}
    >
      <MemoizedCells {...cells} />
    </Row>
  )
}

/** Not on one of its controls, nor in a popup of theirs, whose clicks React passes on as well. */
const isOnRow = ({ currentTarget, target }: MouseEvent<HTMLElement>) =>
  target instanceof Element && currentTarget.contains(target) && !target.closest('a, button, input')

const look = 'flex bg-background contain-layout hover:bg-surface-hover data-[state=selected]:bg-surface-selected'

const PlainRow = <Data extends RowData>({ row: _row, ...props }: DataTableRowProps<Data>) => <tr {...props} />

const BodyRow = memo(DrawnRow) as unknown as typeof DrawnRow

interface CellsProps<Data extends RowData> extends Pick<DataTableBodyProps<Data>, 'columns' | 'sized' | 'meta'> {
  row: DataTableRow<Data>
}

function Cells<Data extends RowData>({ row, sized }: CellsProps<Data>) {
  const widths = new Set(sized.split('\n'))
  return row.getVisibleCells().map((cell) => (
    <td
      key={cell.id}
      data-slot="table-cell"
      data-column-id={cell.column.id}
      style={getCellStyle(cell.column, widths.has(cell.column.id))}
      className="block min-h-9 shrink-0 content-center overflow-hidden px-2"
    >
      {flexRender(cell.column.columnDef.cell, cell.getContext())}
    </td>
  ))
}

/** Drawn anew only for another record, other columns, or something else that all cells read. */
const MemoizedCells = memo(Cells) as unknown as typeof Cells
