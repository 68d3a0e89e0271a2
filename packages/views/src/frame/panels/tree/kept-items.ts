import { useLayoutEffect } from 'react'
import { create } from 'zustand'

interface HeldItem {
  id: string
  /** The item's last position in the list. */
  index: number
}

interface SidebarKeptItems {
  /** The open item of each list, by the list's name. */
  held: Readonly<Record<string, HeldItem>>
  hold: (list: string, id: string, index: number) => void
  /** Forgets all items except those with these ids. */
  release: (openIds: readonly string[]) => void
}

/** Remembers the open item of each sidebar list, so that its row stays if an edit removes the item from the list. */
export const useSidebarKeptStore = create<SidebarKeptItems>()((set) => ({
  held: {},
  hold: (list, id, index) =>
    set((state) => {
      const before = state.held[list]
      return before?.id === id && before.index === index ? state : { held: { ...state.held, [list]: { id, index } } }
    }),
  release: (openIds) =>
    set((state) => {
      const entries = Object.entries(state.held)
      const kept = entries.filter(([, { id }]) => openIds.includes(id))
      return kept.length === entries.length ? state : { held: Object.fromEntries(kept) }
    }),
}))

/**
 * Returns the items of a list. If the open item is no longer among them, it is inserted at its last position. `latest`
 * is the open item's current record.
 */
export function useKeptActiveItem<Item extends { id: string }>(
  list: string,
  items: readonly Item[],
  activeId: string | null,
  latest: Item | undefined,
): readonly Item[] {
  const index = activeId === null ? -1 : items.findIndex(({ id }) => id === activeId)
  const held = useSidebarKeptStore((state) => state.held[list])
  useLayoutEffect(() => {
    if (activeId !== null && index >= 0) useSidebarKeptStore.getState().hold(list, activeId, index)
  }, [list, activeId, index])
  if (index >= 0 || activeId === null || held?.id !== activeId || latest?.id !== activeId) return items
  return items.toSpliced(held.index, 0, latest)
}
