import type { ReactNode } from 'react'

/*
 * A view that can be dragged takes these together:
 *   useCardDrag     components/drag/use-card-drag.ts, or on a board useBoardMoves in components/board/moves: what a drag does to the issues
 *   DragArea        components/drag/drag-area.tsx, around everything that takes part
 *   dragItem, dropZone, dragHandle, noDrag   @quorvel/ui/drag/marks.ts: marks on cards and columns, so that thousands carry no listener
 *   useIsDragOver   @quorvel/ui/drag/drop-target.ts
 * The dragged card is drawn faint by data-dragged:opacity-30. Columns that contain themselves (contain-strict and
 * content-visibility: auto) spare the page a layout of all others for each card that changes its column.
 */

export interface DragHandlers {
  /** Called when the pointer has moved far enough that this is no click. */
  onStart: (id: string) => void
  /**
   * Called when the target changes: the item under the pointer or next to it. A zone itself is the target below its last item,
   * or if none of its items is a target, but not in the gap between two items. Outside all zones, the nearest target is used.
   */
  onOver: (id: string, over: string | null) => void
  /** Returns "glide" to animate the overlay to its new place, or "vanish" to remove it at once because the drop was rejected. */
  onEnd: (id: string, over: string | null) => 'glide' | 'vanish'
  /** Called when Escape is pressed or the window loses the pointer. The overlay is removed at once. */
  onCancel: (id: string) => void
}

export interface DragAreaProps extends DragHandlers {
  /**
   * Renders the element that follows the pointer. Called once per drag, because a virtual list may unmount the
   * dragged element.
   */
  overlay: (id: string) => ReactNode
  children: ReactNode
}
