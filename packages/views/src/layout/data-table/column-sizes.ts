import type { RowData } from '@tanstack/react-table'
import type { CSSProperties } from 'react'
import { metaOf, type DataTableColumn, type DataTableModel } from './data-table-model.ts'

const MIN_WIDTH = 48

/**
 * Set on the scroller while it is scrolled sideways. Each sticky cell is a compositor layer, which slows every frame.
 */
export const PINNED_CELLS = '--pinned-cells'

/** Encodes a column id, because CSS property names allow fewer characters. */
const named = (what: string, columnId: string) =>
  `--${what}-${columnId.replaceAll(/[^a-zA-Z0-9]/g, (sign) => `_${sign.codePointAt(0)}`)}`
export const columnSizeVar = (columnId: string) => named('column', columnId)
const columnOffsetVar = (columnId: string) => named('offset', columnId)

export const hasExplicitSize = <Data extends RowData>(table: DataTableModel<Data>, columnId: string): boolean =>
  table.atoms.columnSizing.get()[columnId] !== undefined

export const clampWidth = <Data extends RowData>({ columnDef }: DataTableColumn<Data>, width: number): number =>
  Math.max(columnDef.minSize ?? MIN_WIDTH, Math.min(columnDef.maxSize ?? Infinity, Math.round(width)))

/** The `flex-grow` of resizable columns that don't set `grow` themselves. */
const COLUMN_SHARE = '--column-share'

/**
 * CSS variables on the table that hold the column widths. Dragging a column edge changes them without rerendering a
 * cell.
 */
export function columnSizeStyle<Data extends RowData>(table: DataTableModel<Data>): CSSProperties {
  const columns = table.getVisibleLeafColumns()
  const isShared = !columns.some((column) => metaOf(column)?.grow || hasExplicitSize(table, column.id))
  const style: Record<string, string | number> = { minWidth: table.getTotalSize(), [COLUMN_SHARE]: isShared ? 1 : 0 }
  for (const column of columns) {
    style[columnSizeVar(column.id)] = `${column.getSize()}px`
    const side = column.getIsPinned()
    if (side)
      style[columnOffsetVar(column.id)] = `${side === 'start' ? column.getStart(side) : column.getAfter(side)}px`
  }
  return style
}

/** Width and sticky position of a header or body cell. */
export function getCellStyle<Data extends RowData>(column: DataTableColumn<Data>, isSized: boolean): CSSProperties {
  const side = column.getIsPinned()
  const { grow = false, isFixed = false } = metaOf(column) ?? {}
  return {
    width: `var(${columnSizeVar(column.id)})`,
    flexGrow: grow && !isSized ? 1 : isFixed ? 0 : `var(${COLUMN_SHARE})`,
    ...(side && {
      position: `var(${PINNED_CELLS}, static)` as 'sticky',
      [side === 'start' ? 'left' : 'right']: `var(${columnOffsetVar(column.id)})`,
      zIndex: 1,
      // The row's opaque background, because the other cells scroll underneath.
      backgroundColor: 'inherit',
    }),
  }
}
