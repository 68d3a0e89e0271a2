import { useCallback, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import type { ColumnMap } from '../grouping/board-group.ts'

export function columnsEqual(a: ColumnMap, b: ColumnMap): boolean {
  if (a === b) return true
  const ids = Object.keys(a)
  return ids.length === Object.keys(b).length && ids.every((id) => sameList(a[id], b[id]))
}

const sameList = (a: readonly string[] | undefined, b: readonly string[] | undefined) =>
  a === b || (a !== undefined && b !== undefined && a.length === b.length && a.every((id, index) => id === b[index]))

export interface DragSettle {
  columns: ColumnMap
  /** Keeps the held arrangement when the next one equals it. */
  setColumns: (next: ColumnMap | ((held: ColumnMap) => ColumnMap)) => void
  /** The arrangement of the latest render, for handlers that run between renders. */
  columnsRef: RefObject<ColumnMap>
  /** From drag start to drop or cancel. Set by the view. */
  isDraggingRef: RefObject<boolean>
  /** While a dropped move is on its way. */
  isSettlingRef: RefObject<boolean>
  /** Raised whenever a settle ends: the moment to take the arrangement from the cache again. */
  settleVersion: number
  /** Called with a drop that sends a move. What it returns is for the end of that move, however it ends. */
  beginSettle: () => () => void
}

/**
 * What a view shows between drags is the cache's arrangement. During a drag, and until the dropped move is settled, it is the view's
 * own: no card is moved by what others do meanwhile.
 */
export function useDragSettle(first: () => ColumnMap): DragSettle {
  const [columns, setHeld] = useState(first)
  const [settleVersion, setSettleVersion] = useState(0)
  const columnsRef = useRef(columns)
  const isDraggingRef = useRef(false)
  const isSettlingRef = useRef(false)
  const movesOnTheirWay = useRef(0)
  useLayoutEffect(() => {
    columnsRef.current = columns
  }, [columns])

  const setColumns = useCallback<DragSettle['setColumns']>(
    (next) =>
      setHeld((held) => {
        const made = typeof next === 'function' ? next(held) : next
        return columnsEqual(held, made) ? held : made
      }),
    [],
  )
  const beginSettle = useCallback(() => {
    movesOnTheirWay.current += 1
    isSettlingRef.current = true
    let isOver = false
    return () => {
      if (isOver) return
      isOver = true
      movesOnTheirWay.current -= 1
      isSettlingRef.current = movesOnTheirWay.current > 0
      if (!isSettlingRef.current) setSettleVersion((version) => version + 1)
    }
  }, [])
  return { columns, setColumns, columnsRef, isDraggingRef, isSettlingRef, settleVersion, beginSettle }
}
