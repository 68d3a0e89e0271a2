import { useLayoutEffect } from 'react'
import { create } from 'zustand'

interface HeldItem {
  id: string
  /** Its last place in the list. */
  index: number
}

interface SidebarKeptItems {
  /** By list. */
  held: Readonly<Record<string, HeldItem>>
  hold: (list: string, id: string, index: number) => void
  /** Keeps only the items that the page still shows. */
  release: (openIds: readonly string[]) => void
}

/** Open items by the list that shows them, so that an edit which takes one out of its list doesn't remove it under the reader. */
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

/** The list, with the open item put back at its last place if the list has lost it. `latest` is the open item's current record. */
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
