import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { itemId } from './marks.ts'
import { sortedEntries, startSort, type SortWay } from './sort.ts'
import { useItemPress } from './use-item-press.ts'

const KEYS: Record<SortWay, Partial<Record<string, -1 | 1>>> = {
  vertical: { ArrowUp: -1, ArrowDown: 1 },
  horizontal: { ArrowLeft: -1, ArrowRight: 1 },
}

/**
 * Returns props for the container of a sorted list. Entries marked with `dragItem` can be reordered by dragging, or by
 * arrow keys while a handle has the focus. Entries only change places with others of the same kind. `onMove` receives
 * the entry whose position is taken. The dragged entry has the attribute `data-dragged`.
 */
export function useSortByDrag(way: SortWay, onMove: (id: string, over: string) => void) {
  const latest = useLatest(onMove)
  const onPointerDown = useItemPress((item, press, moved, list) =>
    startSort(list, item, press, moved, way, (id, over) => latest.current(id, over)),
  )
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = KEYS[way][event.key]
    const handle = event.target instanceof Element && event.target.closest<HTMLElement>('[data-drag-handle]')
    const item = handle && handle.closest<HTMLElement>('[data-drag-item]')
    if (!step || !item || item.hasAttribute('data-drag-disabled')) return
    event.preventDefault()
    const entries = sortedEntries(event.currentTarget, item)
    const neighbour = entries[entries.indexOf(item) + step]
    if (!neighbour) return
    flushSync(() => latest.current(itemId(item), itemId(neighbour)))
    // The browser removes the focus from an element that is moved in the DOM.
    handle.focus()
  }
  return { onPointerDown, onKeyDown }
}
