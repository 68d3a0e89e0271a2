/*
 * Wraps a rail link in a list item that carries the drag marks for its space, and raises it above
 * its neighbours while it is dragged.
 */
import { dragItem } from '@quorvel/ui/drag/marks.ts'
import type { ReactNode } from 'react'
import type { RailSpaceId } from '../../layout/space-for-path.ts'

export const SortableRailItem = ({ id, children }: { id: RailSpaceId; children: ReactNode }) => (
  <li
    {...dragItem(id, { kind: 'rail-space' })}
    data-rail-item={id}
    className="rounded-rail-item data-dragged:z-10 data-dragged:bg-app-shell data-dragged:shadow-menu"
  >
    {children}
  </li>
)
