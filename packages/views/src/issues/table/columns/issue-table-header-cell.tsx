/*
 * Draws the header of a view's column: a menu for sorting and hiding, and, except for the title, a
 * handle for moving the column. Labels, the current sorting and all actions come from the table's
 * meta. Dragging the handle and pressing an arrow key on it both end in `meta.reorderTableColumn`,
 * with the key of the column to move to.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { GripVertical } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import type { DataTableColumn, DataTableModel } from '../../../layout/data-table/data-table-model.ts'
import type { IssueTableRowItem } from '../rows/table-rows.ts'
import { getTableViewMeta } from '../table-view-meta.ts'
import { dragColumn, DRAGGED_HEADER } from './drag-column.ts'
import { SortableColumnHeader } from './sortable-column-header.tsx'
import { sortFieldOf } from './system-columns.ts'

interface IssueTableHeaderCellProps {
  column: DataTableColumn<IssueTableRowItem>
  table: DataTableModel<IssueTableRowItem>
}

export function IssueTableHeaderCell({ column: { id: key }, table }: IssueTableHeaderCellProps) {
  const meta = getTableViewMeta(table)
  const { t } = meta.page
  const label = meta.columnLabel(key)
  const header = (
    <SortableColumnHeader
      label={label}
      sortField={sortFieldOf(key, meta.propertyById)}
      sortBy={meta.sortBy}
      sortDirection={meta.sortDirection}
      onSort={meta.onSort}
      onHide={key === 'title' ? undefined : () => meta.toggleTableColumn(key)}
      texts={{
        ascending: t(($) => $.table.sort_ascending),
        descending: t(($) => $.table.sort_descending),
        hide: t(($) => $.table.columns.hide),
      }}
    />
  )
  // The title returns without the `DRAGGED_HEADER` mark. It therefore has no handle, and
  // `dragColumn` doesn't find it as a target either.
  if (key === 'title') return header

  const moveLabel = t(($) => $.table.columns.reorder, { column: label })
  const moveByKey = (event: KeyboardEvent) => {
    const step = event.key === 'ArrowLeft' ? -1 : event.key === 'ArrowRight' ? 1 : 0
    const keys = table.getVisibleLeafColumns().map(({ id }) => id)
    // With the keys `select`, `title`, `status`, `priority` and `add`, the left arrow on
    // `priority` gives 3 - 1 = 2, which is `status`.
    const beside = keys[keys.indexOf(key) + step]
    if (step === 0 || !beside) return
    // Reached only when the column will move, so Tab, Enter and other keys keep their effect.
    // Otherwise the arrow key could also scroll the table sideways or trigger handlers further up.
    event.preventDefault()
    event.stopPropagation()
    meta.reorderTableColumn(key, beside)
  }
  // `dragColumn` shifts the marked span, not the whole header cell. The `in-data-dragged` styles
  // apply while it has set `data-dragged` on the cell.
  return (
    <span {...{ [DRAGGED_HEADER]: '' }} className="relative flex min-w-0 items-center in-data-dragged:opacity-50">
      <DeferredTooltip
        content={moveLabel}
        trigger={
          <button
            type="button"
            aria-label={moveLabel}
            className={cn(
              // Placed between the previous column's border and the label, without covering the text.
              'absolute -left-2 z-1 flex h-5 w-2 cursor-grab touch-none items-center justify-end rounded-xs',
              'text-faint-foreground opacity-0 hover:text-foreground focus-visible:opacity-100',
              'group-hover/head:opacity-100 in-data-dragged:cursor-grabbing in-data-dragged:opacity-100',
            )}
            onPointerDown={(event) => dragColumn(event, (target) => meta.reorderTableColumn(key, target))}
            onKeyDown={moveByKey}
          >
            {/* Wider than its button. The button's edge still belongs to the resize handle of the previous column. */}
            <GripVertical size={12} className="pointer-events-none flex-none" />
          </button>
        }
      />
      {header}
    </span>
  )
}
