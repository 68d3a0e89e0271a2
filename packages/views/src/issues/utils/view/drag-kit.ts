import type { ReactNode } from 'react'

/*
 * Where the parts of a drag are:
 *   DragArea                     components/drag/drag-area.tsx   around everything that takes part
 *   useDragSettle, columnsEqual  components/drag/use-drag-settle.ts
 *   useBoardDragPan              components/drag/use-board-drag-pan.ts
 *   dragItem, dropZone, dragHandle, noDrag   @quorvel/ui/drag/marks.ts: attributes, so that thousands of cards carry no listener and no hook.
 *                                the dragged one has the attribute data-dragged: data-dragged:opacity-30
 *   useIsDragOver                @quorvel/ui/drag/drop-target.ts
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
