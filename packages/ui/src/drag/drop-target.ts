import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'

/** The item or zone where the dragged one would land. A window has one pointer, and so one drag. */
export const dropTarget = createStore<{ over: string | null }>(() => ({ over: null }))

/** Whether the zone itself is the target, and not an item in it. */
export const useIsDragOver = (zoneId: string): boolean => useStore(dropTarget, ({ over }) => over === zoneId)
