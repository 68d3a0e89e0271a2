/*
 * Renders the headings of a collection as one grid row, with layout classes taken from the row
 * view's module so that headings follow the same rules as cells. Sorting is controlled from
 * outside: a click on a heading calls `sort.onToggle`, and the arrow moves when the new sort
 * arrives through the props.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ArrowDown, ArrowUp } from 'lucide-react'
import { cellClass, onlyWide, rowGrid } from './collection-row-view.tsx'
import type { CollectionColumn, CollectionSort } from './collection-types.ts'
import { revealInRow } from './reveal-in-row.ts'
import { SelectionCheckbox } from './selection-checkbox.tsx'

interface CollectionHeaderRowProps<Row> {
  columns: readonly CollectionColumn<Row>[]
  sort?: CollectionSort
  /**
   * Adds an empty last cell, hidden from screen readers, so that the header also fills the column
   * of the row menus.
   */
  hasMenu: boolean
  /** Whether the header stays visible while the list scrolls. */
  isSticky: boolean
  /** The state of the "select all" checkbox. Undefined in a list without selection. */
  all?: { checked: boolean | 'mixed'; disabled: boolean; label?: string; onToggle: () => void }
}

/**
 * Cells come in a fixed order: the checkbox if there is a selection, the columns, then the menu
 * placeholder. The column at index 0 is styled as the primary one.
 */
export function CollectionHeaderRow<Row>({ columns, sort, hasMenu, isSticky, all }: CollectionHeaderRowProps<Row>) {
  const { t } = useT('layout')
  return (
    <div
      role="row"
      data-slot="collection-header"
      data-menu-row
      className={cn(
        rowGrid,
        'h-9 text-caption font-medium text-faint-foreground',
        isSticky && 'sticky top-0 z-10 bg-page-canvas',
      )}
    >
      {all && (
        <div role="columnheader" className={cn(onlyWide, 'flex')}>
          <SelectionCheckbox
            label={all.label ?? t(($) => $.collection.select_all)}
            checked={all.checked}
            disabled={all.disabled}
            className={revealInRow}
            onToggle={all.onToggle}
          />
        </div>
      )}
      {columns.map((column, index) => (
        <HeaderCell key={column.key} column={column} sort={sort} isPrimary={index === 0} />
      ))}
      {hasMenu && <div role="columnheader" aria-hidden />}
    </div>
  )
}

interface HeaderCellProps<Row> {
  column: CollectionColumn<Row>
  sort?: CollectionSort
  isPrimary: boolean
}

function HeaderCell<Row>({ column, sort, isPrimary }: HeaderCellProps<Row>) {
  const { header, sortKey, core, align } = column
  // Set only for the column that the list is sorted by. With the sort { field: 'name', direction:
  // 'asc' }, the column whose sort key is 'name' gets 'asc', an up arrow and
  // `aria-sort="ascending"`; the others get undefined and no `aria-sort`.
  const direction = sort && sortKey !== undefined && sort.field === sortKey ? sort.direction : undefined
  const Arrow = direction === 'asc' ? ArrowUp : ArrowDown
  // The heading is a button only if the list can be sorted and the column has a sort key.
  // `tabIndex={-1}` keeps it out of the Tab order.
  return (
    <div
      role="columnheader"
      aria-sort={direction && (direction === 'asc' ? 'ascending' : 'descending')}
      className={cellClass({ key: column.key, cell: () => null, core, align }, isPrimary)}
    >
      {header && sort && sortKey !== undefined ? (
        <button
          type="button"
          tabIndex={-1}
          className={cn(
            'inline-flex max-w-full items-center gap-1 rounded-xs font-medium hover:text-foreground',
            direction && 'text-foreground',
          )}
          onClick={() => sort.onToggle(sortKey)}
        >
          <span className="truncate">{header}</span>
          {direction && <Arrow size={12} />}
        </button>
      ) : (
        header
      )}
    </div>
  )
}
