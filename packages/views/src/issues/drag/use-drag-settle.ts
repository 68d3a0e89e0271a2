import { isSameList } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import { useCallback, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import type { ColumnMap } from '../grouping/board-group.ts'

export function columnsEqual(a: ColumnMap, b: ColumnMap): boolean {
  if (a === b) return true
  const ids = Object.keys(a)
  return ids.length === Object.keys(b).length && ids.every((id) => b[id] !== undefined && isSameList(a[id]!, b[id]))
}

export interface DragSettle {
  columns: ColumnMap
  /** Keeps the current reference if the new columns are equal. */
  setColumns: (next: ColumnMap | ((held: ColumnMap) => ColumnMap)) => void
  /** The columns of the latest render, for event handlers. */
  columnsRef: RefObject<ColumnMap>
  /** From drag start to drop or cancel. Set by the view. */
  isDraggingRef: RefObject<boolean>
  /** True while a move is being saved. */
  isSettlingRef: RefObject<boolean>
  /** Increases when a move was saved or has failed. The view must then show the columns of the cache again. */
  settleVersion: number
  /** Call this when a drop saves a move. Call the returned function when the request has ended, even if it has failed. */
  beginSettle: () => () => void
}

/**
 * Between drags, a view shows the columns of the cache. During a drag, and until the move was saved, it shows its
 * own columns, so that changes by other users don't move the cards.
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
