import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TableHead } from '@quorvel/ui/components/table.tsx'
import { flexRender, type Header, type RowData } from '@tanstack/react-table'
import { memo, useState, type KeyboardEvent } from 'react'
import { shallow } from 'zustand/shallow'
import { getCellStyle, hasExplicitSize } from './column-sizes.ts'
import { metaOf, type dataTableFeatures, type DataTableColumn, type DataTableModel } from './data-table-model.ts'
import { dragColumnEdge, fitColumn, widenColumn } from './resize-column.ts'

interface DataTableHeaderProps<Data extends RowData> {
  table: DataTableModel<Data>
  onResizing: (columnId: string | null) => void
  /** Called when the person has finished resizing. */
  onResized: () => void
}

interface HeadProps<Data extends RowData> extends DataTableHeaderProps<Data> {
  /** The table state that header cells read. */
  reads: readonly unknown[]
}

/** Memoised, so that scrolling and new rows don't rerender it. */
export const DataTableHeader = memo(
  Head,
  (before, next) => before.onResized === next.onResized && shallow(before.reads, next.reads),
) as typeof Head

function Head<Data extends RowData>({ table, reads: _reads, ...resizing }: HeadProps<Data>) {
  const lastPinned = table.getStartVisibleLeafColumns().at(-1)
  return (
    <thead data-slot="table-header" className="sticky top-0 z-10 block bg-background">
      {table.getHeaderGroups().map(({ id, headers }) => (
        <tr key={id} className="flex bg-inherit">
          {headers.map((header) => (
            <HeaderCell
              key={header.id}
              {...{ table, header, ...resizing }}
              isPinnedEdge={header.column === lastPinned}
              isSized={hasExplicitSize(table, header.column.id)}
            />
          ))}
        </tr>
      ))}
    </thead>
  )
}

interface HeaderCellProps<Data extends RowData> extends DataTableHeaderProps<Data> {
  header: Header<typeof dataTableFeatures, Data>
  isPinnedEdge: boolean
  isSized: boolean
}

function HeaderCell<Data extends RowData>({ header, isPinnedEdge, isSized, ...resizing }: HeaderCellProps<Data>) {
  const { column, colSpan, isPlaceholder } = header
  const { header: content } = column.columnDef
  const sorted = column.getIsSorted()
  return (
    <TableHead
      colSpan={colSpan}
      data-column-id={column.id}
      data-pinned-edge={isPinnedEdge ? '' : undefined}
      aria-sort={sorted ? (sorted === 'asc' ? 'ascending' : 'descending') : undefined}
      style={getCellStyle(column, isSized)}
      className={cn(
        // `contain-layout` keeps the resize edge in its cell. Pinned cells have a static position until the table is scrolled.
        'group/head relative block shrink-0 contain-layout content-center border-b border-border data-dragged:z-1',
        typeof content === 'string' && 'truncate',
      )}
    >
      {!isPlaceholder && flexRender(content, header.getContext())}
      {!isPlaceholder && !metaOf(column)?.isFixed && <ResizeEdge column={column} {...resizing} />}
    </TableHead>
  )
}

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 }

function ResizeEdge<Data extends RowData>({
  table,
  column,
  onResizing,
  onResized,
}: DataTableHeaderProps<Data> & { column: DataTableColumn<Data> }) {
  const { t } = useT('layout')
  const [isDragged, setDragged] = useState(false)
  const { header } = column.columnDef
  const name = metaOf(column)?.label ?? (typeof header === 'string' ? header : column.id)
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = steps[event.key]
    if (!step) return
    event.preventDefault()
    event.stopPropagation()
    widenColumn(table, column, event.currentTarget, step * (event.shiftKey ? 20 : 8))
    onResized()
  }
  return (
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label={t(($) => $.data_table.resize, { name })}
      aria-valuenow={column.getSize()}
      // A movable separator must be focusable.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      data-active={isDragged ? '' : undefined}
      className={edge}
      onPointerDown={(event) => {
        if (event.button !== 0) return
        dragColumnEdge(table, column, event, {
          onStart: () => {
            setDragged(true)
            onResizing(column.id)
          },
          onEnd: () => {
            setDragged(false)
            onResizing(null)
            onResized()
          },
        })
      }}
      onKeyDown={onKeyDown}
      onDoubleClick={(event) => {
        event.stopPropagation()
        fitColumn(table, column, event.currentTarget)
        onResized()
      }}
      onClick={(event) => event.stopPropagation()}
    />
  )
}

const edge = cn(
  'absolute inset-y-0 right-0 z-1 w-2 cursor-col-resize touch-none outline-none',
  'after:absolute after:inset-y-2 after:right-0 after:w-px after:bg-transparent after:transition-colors',
  'group-hover/head:after:bg-border hover:after:bg-foreground/30 focus-visible:after:w-0.5 focus-visible:after:bg-ring',
  'data-active:after:bg-foreground/30 data-active:after:transition-none',
)
