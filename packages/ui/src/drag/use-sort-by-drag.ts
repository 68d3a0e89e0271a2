import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { startSort, type SortWay } from './sort.ts'
import { useItemPress } from './use-item-press.ts'

/**
 * For the element around a sorted list: its entries, marked by `dragItem`, change places by drag. One stays in the list, and among
 * those of its kind. `onMove` hears in whose place it was dropped. What is dragged carries `data-dragged`.
 */
export function useSortByDrag(way: SortWay, onMove: (id: string, over: string) => void) {
  const latest = useLatest(onMove)
  const onPointerDown = useItemPress((item, press, moved, list) =>
    startSort(list, item, press, moved, way, (id, over) => latest.current(id, over)),
  )
  return { onPointerDown }
}
