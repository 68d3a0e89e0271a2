/*
 * Holds column widths locally while the user drags and writes them to the view store when
 * `onResized` is called. Until then the dragged widths take the place of the stored ones.
 */
import { functionalUpdate, type ColumnSizingState, type Updater } from '@tanstack/react-table'
import { useCallback, useMemo, useRef, useState } from 'react'
import { useViewStore } from '../../surface/context/view-store.tsx'

/** The table's own columns, whose width can't be changed. */
const own = new Set(['select', 'add'])

/** Returns the widths that the user has set. They are stored at the end of a drag. */
export function useColumnWidths() {
  const columns = useViewStore((state) => state.tableColumns)
  const setTableColumnWidth = useViewStore((state) => state.setTableColumnWidth)
  // Columns without a width are left out and so keep their default.
  const stored = useMemo(
    () => Object.fromEntries(columns.flatMap(({ key, width }) => (width === undefined ? [] : [[key, width]]))),
    [columns],
  )
  const [dragged, setDragged] = useState<ColumnSizingState | null>(null)
  // A ref, so that several updates before the next render build on each other and `onResized`
  // reads the newest widths.
  const latest = useRef<ColumnSizingState>(null)

  const onColumnSizingChange = useCallback(
    (updater: Updater<ColumnSizingState>) => {
      const next = functionalUpdate(updater, latest.current ?? stored)
      latest.current = Object.fromEntries(Object.entries(next).filter(([key]) => !own.has(key)))
      setDragged(latest.current)
    },
    [stored],
  )
  const onResized = useCallback(() => {
    // Only widths that differ from the stored ones are written.
    for (const [key, width] of Object.entries(latest.current ?? {}))
      if (stored[key] !== width) setTableColumnWidth(key, width)
    latest.current = null
    setDragged(null)
  }, [stored, setTableColumnWidth])
  return { columnSizing: dragged ?? stored, onColumnSizingChange, onResized }
}
