import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RowData } from '@tanstack/react-table'
import {
  useCallback,
  useEffect,
  useImperativeHandle,
  useState,
  type ComponentProps,
  type ReactNode,
  type Ref,
} from 'react'
import { columnSizeStyle } from './column-sizes.ts'
import { MemoizedDataTableBody, type DataTableRowOptions } from './data-table-body.tsx'
import { DataTableHeader } from './data-table-header.tsx'
import type { DataTableModel, DataTableRow } from './data-table-model.ts'
import { PinnedShadow } from './pinned-shadow.tsx'
import { useRowWindow } from './use-row-window.ts'

export interface DataTableHandle {
  /** Scrolls a row into view, even if it isn't rendered yet. */
  revealRow: (index: number) => void
}

export interface DataTableProps<Data extends RowData>
  extends Omit<ComponentProps<'div'>, 'ref'>, DataTableRowOptions<Data> {
  table: DataTableModel<Data>
  /** Shown below the table while rows are selected. */
  actionBar?: ReactNode
  emptyMessage?: ReactNode
  footer?: ReactNode
  /** Renders only the visible rows. */
  virtualizeRows?: boolean
  /** The estimated row height until a row is measured. A function must keep its identity. */
  virtualRowHeight?: number | ((row: DataTableRow<Data>) => number)
  virtualOverscan?: number
  /** Called with the index after the last rendered row. */
  onDrawnUpTo?: (index: number) => void
  scrollContainerRef?: (element: HTMLElement | null) => void
  scrollContainerAttributes?: Record<`data-${string}`, string>
  scrollContainerClassName?: string
  initialScrollTop?: number
  /** Called when the person has finished resizing a column. */
  onResized?: () => void
  handle?: Ref<DataTableHandle>
}

/** Height of the header cells, in pixels. */
const HEADER_HEIGHT = 36
const ignore = () => {}

export function DataTable<Data extends RowData>({
  table,
  actionBar,
  emptyMessage,
  onRowClick,
  renderRow,
  getRowProps,
  rowComponent,
  renderPassing,
  footer,
  virtualizeRows = false,
  virtualRowHeight = 41,
  virtualOverscan = 10,
  onDrawnUpTo,
  scrollContainerRef,
  scrollContainerAttributes,
  scrollContainerClassName,
  initialScrollTop = 0,
  onResized = ignore,
  handle,
  className,
  ...props
}: DataTableProps<Data>) {
  const { t } = useT('layout')
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const [resizing, setResizing] = useState<string | null>(null)
  const attach = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      scrollContainerRef?.(element)
    },
    [scrollContainerRef],
  )
  const { rows } = table.getRowModel()
  const heightOf = useCallback(
    (row: DataTableRow<Data>) => (typeof virtualRowHeight === 'number' ? virtualRowHeight : virtualRowHeight(row)),
    [virtualRowHeight],
  )
  const { starts, measure, ...drawn } = useRowWindow({
    rows,
    scroller: virtualizeRows ? scroller : null,
    headerHeight: HEADER_HEIGHT,
    heightOf,
    overscan: virtualOverscan,
    initialOffset: initialScrollTop,
  })
  const range = virtualizeRows
    ? { ...drawn, measure }
    : { from: 0, to: rows.length, before: 0, after: 0, isFastScroll: false }
  useEffect(() => onDrawnUpTo?.(range.to), [onDrawnUpTo, range.to])

  useImperativeHandle(handle, () => ({
    revealRow(index) {
      if (!scroller || index < 0 || index >= rows.length) return
      const covered = Number.parseFloat(getComputedStyle(scroller).scrollPaddingBottom) || 0
      const [top, end] = [starts[index]!, starts[index + 1]! + HEADER_HEIGHT + covered]
      scroller.scrollTop = Math.min(top, Math.max(scroller.scrollTop, end - scroller.clientHeight))
    },
  }))

  const sizing = table.atoms.columnSizing.get()
  const selection = table.atoms.rowSelection.get()
  return (
    <div data-slot="data-table" className={cn('relative flex min-h-0 flex-col bg-background', className)} {...props}>
      <div className="relative flex min-h-0 flex-1 flex-col bg-inherit">
        <div
          ref={attach}
          {...scrollContainerAttributes}
          className={cn('min-h-0 flex-1 scroll-pt-9 overflow-auto bg-inherit', scrollContainerClassName)}
        >
          <table
            data-slot="table"
            aria-rowcount={virtualizeRows ? rows.length + 1 : undefined}
            className="block bg-inherit text-label font-normal tabular-nums"
            style={columnSizeStyle(table)}
          >
            <DataTableHeader
              table={table}
              reads={[table.getHeaderGroups(), sizing, selection, table.atoms.sorting.get(), table.options.meta]}
              onResizing={setResizing}
              onResized={onResized}
            />
            <MemoizedDataTableBody
              {...range}
              {...{ rows, selection, onRowClick, renderRow, getRowProps, rowComponent, renderPassing }}
              columns={table.getVisibleLeafColumns()}
              sized={Object.keys(sizing).join('\n')}
              meta={table.options.meta}
              emptyMessage={emptyMessage ?? t(($) => $.data_table.empty)}
              isResizing={resizing !== null}
            />
            {footer}
          </table>
        </div>
        <PinnedShadow scroller={scroller} />
      </div>
      {actionBar && Object.keys(selection).length > 0 && table.getSelectedRowModel().rows.length > 0 && actionBar}
    </div>
  )
}
