import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'

interface DragState {
  draggedId: string | null
  /** The item or zone where it would land. */
  over: string | null
}

export const atRest: DragState = { draggedId: null, over: null }

/** A window has one pointer, and so one drag. */
export const dragState = createStore<DragState>(() => atRest)

export const useIsDragged = (id: string): boolean => useStore(dragState, ({ draggedId }) => draggedId === id)

/** Whether the zone itself is the target, and not an item in it. */
export const useIsDragOver = (zoneId: string): boolean => useStore(dragState, ({ over }) => over === zoneId)
