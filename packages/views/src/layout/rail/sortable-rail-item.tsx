/*
 * Makes one rail entry sortable by drag: the sort hook gets its id and index, and its ref goes on
 * the list item.
 */
import type { ReactNode } from 'react'
import { useSortedEntry } from '../sort-by-drag.tsx'
import type { RailSpaceId } from '../space-for-path.ts'

interface SortableRailItemProps {
  id: RailSpaceId
  index: number
  children: ReactNode
}

export function SortableRailItem({ id, index, children }: SortableRailItemProps) {
  // When `isDragging` is false, the attribute below is left out, because `data-dragging="false"`
  // would still match the dragging styles.
  const { ref, isDragging } = useSortedEntry({ id, index })
  return (
    <li
      ref={ref}
      data-rail-item={id}
      data-dragging={isDragging || undefined}
      className="rounded-rail-item data-dragging:z-10 data-dragging:bg-app-shell data-dragging:shadow-menu"
    >
      {children}
    </li>
  )
}
