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
  /** The pointer has moved far enough for this to be no click. */
  onStart: (id: string) => void
  /**
   * Called when the target has changed: the item under the pointer or next to it. A zone itself is the target below its last item, or
   * where none of its items is a target; never in the gap between two. Outside of every zone the nearest target counts.
   */
  onOver: (id: string, over: string | null) => void
  /** Says whether the copy glides into its slot, or goes at once since the drop was refused. */
  onEnd: (id: string, over: string | null) => 'glide' | 'vanish'
  /** Escape was pressed, or the window has lost the pointer. The copy goes at once. */
  onCancel: (id: string) => void
}

export interface DragAreaProps extends DragHandlers {
  /** What follows the pointer. Drawn once for each drag, since a virtual list may remove the dragged element itself. */
  overlay: (id: string) => ReactNode
  children: ReactNode
}
