import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'

/** The item or zone where the dragged item would be dropped. Global, because there is only one drag at a time. */
export const dropTarget = createStore<{ over: string | null }>(() => ({ over: null }))

/** Whether the zone itself is the target, not an item in it. */
export const useIsDragOver = (zoneId: string): boolean => useStore(dropTarget, ({ over }) => over === zoneId)
