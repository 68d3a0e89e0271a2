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

/** Props that the table adds to each rendered row to measure it. */
export interface DataTableRowAttributes {
  'data-index'?: number
  ref?: Ref<HTMLTableRowElement>
}

export interface DataTableRowProps<Data extends RowData>
  extends ComponentProps<'tr'>, Record<`data-${string}`, unknown> {
  row: DataTableRow<Data>
}

export interface DataTableRowOptions<Data extends RowData> {
  /** Called on a click, including the middle button. */
  onRowClick?: (row: DataTableRow<Data>, event: MouseEvent<HTMLElement>) => void
  /** Returns a custom `<tr>`, or nothing for the default row. */
  renderRow?: (row: DataTableRow<Data>) => ReactElement<DataTableRowAttributes> | null
  getRowProps?: (row: DataTableRow<Data>) => ComponentProps<'tr'>
  /** Renders the `<tr>` around the cells, for rows that subscribe to their own state. */
  rowComponent?: ComponentType<DataTableRowProps<Data>>
  /** A cheap `<tr>` of the same height, rendered during fast scrolling. */
  renderPassing?: (row: DataTableRow<Data>) => ReactElement
}

export interface DataTableBodyProps<Data extends RowData> extends DataTableRowOptions<Data> {
  rows: readonly DataTableRow<Data>[]
  /** The range of rendered rows. */
  from: number
  to: number
  /** The height reserved before and after them, in pixels. */
  before: number
  after: number
  isFastScroll: boolean
  columns: readonly DataTableColumn<Data>[]
  /** Ids of the columns that the person has resized. */
  sized: string
  selection: Readonly<Record<string, boolean>>
  /** Data that cells read in addition to their row. */
  meta: object | undefined
  measure?: Ref<HTMLTableRowElement>
  emptyMessage: ReactNode
  /** True while a column is being resized. The widths then change through CSS variables alone. */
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
          <td colSpan={width} className="h-24 flex-1 content-center text-body text-muted-foreground">
            {/* In the middle of the visible part, because the table can be much wider. */}
            <div className="sticky left-1/2 w-fit -translate-x-1/2">{emptyMessage}</div>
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

/** Skips rerenders while a column is being resized. */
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

/**
 * Whether a click was on the row itself, not on a control or in a control's popup, whose clicks React bubbles through
 * the row.
 */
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

/** Rerenders only when the record, the columns or the shared cell data change. */
const MemoizedCells = memo(Cells) as unknown as typeof Cells
