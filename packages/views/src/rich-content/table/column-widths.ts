import { clamp } from '@quorvel/core/lib/clamp.ts'
import { hashSource } from '../blocks/hash-source.ts'
import type { RichTableModel } from './rich-table-model.ts'

const WIDTHS_STORAGE_KEY = 'quorvel_table_column_widths'
const MAX_STORED_TABLES = 200
const MIN_WIDTH = 48
const MAX_WIDTH = 1200
/** The maximum width of a column in a table that doesn't fit. Longer texts wrap. */
const COMFORTABLE_WIDTH = 280

interface StoredWidths {
  widths: number[]
  usedAt?: number
}

export const clampWidth = (width: number, most = MAX_WIDTH): number => clamp(Math.round(width), MIN_WIDTH, most)

/** Identifies a table by its header, so that its widths apply wherever it is shown. */
export const columnWidthKey = ({ headerText }: RichTableModel): string => hashSource(headerText.join('\0'))

function readStore(): Record<string, StoredWidths> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(WIDTHS_STORAGE_KEY) ?? '{}')
    return typeof stored === 'object' && stored !== null ? (stored as Record<string, StoredWidths>) : {}
  } catch {
    return {}
  }
}

/** Returns undefined if no widths are stored, or if the number of columns has changed. */
export function readColumnWidths(key: string, count: number): readonly number[] | undefined {
  const widths: unknown = readStore()[key]?.widths
  const isUsable = Array.isArray(widths) && widths.length === count && widths.every(Number.isFinite)
  return isUsable ? widths.map((width: number) => clampWidth(width)) : undefined
}

/** Pass undefined to delete the stored widths. */
export function writeColumnWidths(key: string, widths: readonly number[] | undefined): void {
  const others = Object.entries(readStore()).filter(([name]) => name !== key)
  const entries = widths ? [...others, [key, { widths: [...widths], usedAt: Date.now() }] as const] : others
  const newest = entries.toSorted(([, one], [, other]) => (other.usedAt ?? 0) - (one.usedAt ?? 0))
  try {
    localStorage.setItem(WIDTHS_STORAGE_KEY, JSON.stringify(Object.fromEntries(newest.slice(0, MAX_STORED_TABLES))))
  } catch {
    // Storage is full or unavailable. The widths then apply only while the table is mounted.
  }
}

const headerCells = (table: HTMLTableElement) => [...(table.rows[0]?.cells ?? [])]

/** Measures the minimum and maximum width of each column. `max` is empty if even the minimum widths don't fit. */
export function measureColumns(table: HTMLTableElement, available?: number): { min: number[]; max: number[] } {
  const { tableLayout, width, minWidth } = table.style
  const columns = [...table.querySelectorAll<HTMLElement>(':scope > colgroup > col')]
  const columnWidths = columns.map((column) => column.style.width)
  const { columnWidths: mark } = table.dataset
  for (const column of columns) column.style.width = ''
  delete table.dataset['columnWidths']
  const widthsAt = (size: string) => {
    Object.assign(table.style, { tableLayout: 'auto', minWidth: '0', width: size })
    return headerCells(table).map((cell) => Math.ceil(cell.getBoundingClientRect().width))
  }
  const min = widthsAt('min-content')
  const fits = available !== undefined && min.reduce((sum, column) => sum + column, 0) <= available
  const max = fits ? [] : widthsAt('max-content')
  Object.assign(table.style, { tableLayout, width, minWidth })
  for (const [at, column] of columns.entries()) column.style.width = columnWidths[at]!
  if (mark !== undefined) table.dataset['columnWidths'] = mark
  return { min, max }
}

/** Returns widths for a table that is wider than the available space, or undefined if it fits. */
export function overflowWidths(table: HTMLTableElement, available: number): number[] | undefined {
  // Measuring the columns changes the layout of the whole text, which takes seconds for hundreds of tables.
  if (!table.style.width && table.offsetWidth <= available) return undefined
  const { min, max } = measureColumns(table, available)
  if (max.length === 0) return undefined
  return min.map((narrowest, at) => Math.max(narrowest, Math.min(max[at]!, COMFORTABLE_WIDTH)))
}

export interface HandleEdges {
  /** The position of each column's resize handle, relative to the scrolling content. */
  lefts: readonly number[]
  top: number
  headerHeight: number
}

export const HANDLE_WIDTH = 9
export const NO_EDGES: HandleEdges = { lefts: [], top: 0, headerHeight: 0 }

export function measureEdges(wrapper: HTMLElement, table: HTMLTableElement): HandleEdges {
  const cells = headerCells(table)
  if (cells.length === 0) return NO_EDGES
  const { left, top } = wrapper.getBoundingClientRect()
  const [x, y] = [left + wrapper.clientLeft - wrapper.scrollLeft, top + wrapper.clientTop - wrapper.scrollTop]
  const lefts = cells.map((cell, at) => {
    // The last handle must be completely inside the table. Otherwise it would increase the scrollable width.
    const before = at === cells.length - 1 ? HANDLE_WIDTH : HANDLE_WIDTH / 2
    return Math.round(cell.getBoundingClientRect().right - x - before)
  })
  const header = table.rows[0]!.getBoundingClientRect()
  return { lefts, top: Math.round(header.top - y), headerHeight: Math.round(header.height) }
}

export const headerWidths = (table: HTMLTableElement): number[] =>
  headerCells(table).map((cell) => clampWidth(cell.getBoundingClientRect().width))
