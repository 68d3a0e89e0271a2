import { cn } from '@quorvel/core/lib/cn.ts'
import { memo, useMemo, useState, type MouseEvent, type ReactNode } from 'react'
import { CLOSED_ROW_MENU, shouldOpenRowMenu } from '../../popups/point-menu.ts'
import { useFirstHover } from '../../popups/use-first-hover.ts'
import type { CollectionColumn } from './collection-types.ts'
import { revealInRow } from './reveal-in-row.ts'
import { CollectionRowContext } from './row-context.ts'
import { rowLinkInteractiveProps } from './row-link-interactive.ts'
import { SelectionCheckbox } from './selection-checkbox.tsx'

/** The header and all rows are grids with the same tracks. The pseudo-element fills the empty first track. */
export const rowGrid = cn('grid grid-cols-(--narrow) items-center gap-x-3 before:content-[""] @2xl:grid-cols-(--wide)')
export const onlyWide = '@max-2xl:hidden'

/** Callbacks for the rows. The object keeps its identity, so that a row rerenders only when its own data changes. */
export interface CollectionRowActions<Row> {
  press: (event: MouseEvent, id: string) => void
  click: (event: MouseEvent, row: Row, id: string) => void
  auxClick: (event: MouseEvent, row: Row) => void
  enter: (row: Row) => void
  toggle: (id: string, isRange: boolean) => void
}

export interface CollectionRowViewProps<Row> {
  row: Row
  id: string
  elementId: string
  /** `aria-rowindex`, for lists that render only some rows. The header is row 1. */
  rowIndex?: number
  columns: readonly CollectionColumn<Row>[]
  actions: CollectionRowActions<Row>
  opens: boolean
  selectable: boolean
  /** Whether the row is selected. Undefined in a list without selection. */
  selected?: boolean
  selectLabel: string
  hasCursor: boolean
  rowMenu?: (row: Row) => ReactNode
  className?: string
}

const hovering = matchMedia('(hover: hover)')

function RowView<Row>({
  row,
  id,
  elementId,
  rowIndex,
  columns,
  actions,
  opens,
  selectable,
  selected,
  selectLabel,
  hasCursor,
  rowMenu,
  className,
}: CollectionRowViewProps<Row>) {
  const [menu, setMenu] = useState(CLOSED_ROW_MENU)
  // Touch devices send no hover event before the press.
  const { isAwake, wake, hoverProps } = useFirstHover(!hovering.matches)
  const context = useMemo(() => ({ menu, setMenu, wake: isAwake ? undefined : wake }), [menu, isAwake, wake])
  const menuElement = rowMenu?.(row)
  const isInteractive = opens || selectable || Boolean(menuElement)
  return (
    // The list handles the keyboard for its rows.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events
    <div
      role="row"
      id={elementId}
      data-slot="collection-row"
      data-menu-row
      data-menu-open={menu.open || undefined}
      data-cursor={hasCursor || undefined}
      aria-selected={selected}
      aria-rowindex={rowIndex}
      className={cn(
        rowGrid,
        'h-9 scroll-mt-9 rounded-sm aria-selected:bg-surface-selected',
        isInteractive && 'not-aria-selected:hover:bg-surface-hover data-menu-open:not-aria-selected:bg-surface-hover',
        opens && 'cursor-pointer',
        'data-cursor:inset-ring data-cursor:inset-ring-ring data-cursor:not-aria-selected:bg-surface-hover',
        // Adjacent selected rows merge into one block.
        'aria-selected:has-[+[aria-selected=true]]:rounded-b-none [[aria-selected=true]+&]:aria-selected:rounded-t-none',
        className,
      )}
      onMouseDown={(event) => actions.press(event, id)}
      onClick={(event) => actions.click(event, row, id)}
      onAuxClick={(event) => actions.auxClick(event, row)}
      {...hoverProps}
      onMouseEnter={() => actions.enter(row)}
      onContextMenu={(event) => {
        if (!menuElement || !shouldOpenRowMenu(event)) return
        event.preventDefault()
        setMenu({ open: true, point: { x: event.clientX, y: event.clientY } })
      }}
    >
      <CollectionRowContext value={context}>
        {selected !== undefined && (
          <div role="gridcell" className={cn(onlyWide, 'flex')}>
            {selectable && (
              <SelectionCheckbox
                label={selectLabel}
                checked={selected}
                className={cn(revealInRow, 'in-data-selecting:opacity-100!')}
                onToggle={(isRange) => actions.toggle(id, isRange)}
              />
            )}
          </div>
        )}
        {columns.map((column, index) => (
          <div
            key={column.key}
            role="gridcell"
            className={cellClass(column, index === 0)}
            {...(column.interactive && rowLinkInteractiveProps)}
          >
            {column.cell(row)}
          </div>
        ))}
        {rowMenu && (
          <div role="gridcell" className="flex" {...rowLinkInteractiveProps}>
            {menuElement}
          </div>
        )}
      </CollectionRowContext>
    </div>
  )
}

export const CollectionRowView = memo(RowView) as typeof RowView

export const cellClass = <Row,>(column: CollectionColumn<Row>, isPrimary: boolean): string =>
  cn(
    'min-w-0',
    !isPrimary && 'text-caption whitespace-nowrap text-muted-foreground',
    // Not clipped in cells with controls, whose focus rings would be cut off.
    !isPrimary && !column.interactive && 'truncate',
    !isPrimary && !column.core && onlyWide,
    column.align === 'end' && 'text-right',
    column.className,
  )
