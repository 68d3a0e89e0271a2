import type { ReactNode } from 'react'

/*
 * The parts of a view whose issues can be dragged:
 *   useCardDrag     drag/use-card-drag.tsx: moves the dragged issues and saves the result. Boards use useBoardMoves (board/moves).
 *   IssueDragArea   drag/issue-drag-area.tsx: wraps everything that can be dragged or dropped on.
 *   dragItem, dropZone, dragHandle, noDrag   @quorvel/ui/drag/marks.ts: attributes for cards and columns. They replace event
 *                   listeners on each card.
 *   useIsDragOver   @quorvel/ui/drag/drop-target.ts: tells whether a column is the current target.
 * Style the dragged card with data-dragged:opacity-30. Columns should have `contain: strict` and `content-visibility: auto`, so
 * that a card that enters one doesn't cause a layout of all others.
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

export interface IssueDragAreaProps extends DragHandlers {
  /**
   * Renders the element that follows the pointer. Called once per drag, because a virtual list may unmount the
   * dragged element.
   */
  overlay: (id: string) => ReactNode
  children: ReactNode
}
