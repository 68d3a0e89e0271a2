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
 * For the element around a sorted list: its entries, marked by `dragItem`, change places by drag, and by the arrow keys while a handle has
 * the focus. An entry stays in the list, and among those of its kind. `onMove` gets the entry whose place it takes. What is dragged
 * carries `data-dragged`.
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
    // The browser takes the focus from an element that changes its place in the page.
    handle.focus()
  }
  return { onPointerDown, onKeyDown }
}
