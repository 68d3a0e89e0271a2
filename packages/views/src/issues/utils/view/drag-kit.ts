import type { ReactNode } from 'react'

/** Things of one kind land on each other and on the zones of that kind alone: cards on cards and columns, lanes on lanes. */
export type DragKind = string

export interface DragHandlers {
  /** The pointer has moved far enough for this to be no click. */
  onStart: (id: string) => void
  /**
   * Called when the target has changed: the item under the pointer or next to it. A zone itself is the target below its last item, or
   * where none of its items is a target; never in the gap between two. Outside of every zone the nearest target counts. What this draws
   * may bring the dragged item itself under the pointer: then that is the next target, also when the button is let go at once.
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

/**
 * What `components/drag` exports, each by its name. Items and zones are marked by attributes, so that thousands of cards carry no
 * listener and no hook.
 */
export interface DragKit {
  DragArea: (props: DragAreaProps) => ReactNode
  /** For the element that is dragged. In a sorted view items are no targets, and the zone around them is. */
  dragItem: (id: string, options?: { kind?: DragKind; isTarget?: boolean; isDisabled?: boolean }) => DragMarks
  /** For the element that takes items in: a column, a section, a cell. */
  dropZone: (id: string, options?: { kind?: DragKind }) => DragMarks
  /** Whether this very item is being dragged. It stays in place, faint. */
  useIsDragged: (id: string) => boolean
  /** Whether the zone itself is the target, and not an item in it. */
  useIsDragOver: (zoneId: string) => boolean
}

export type DragMarks = Readonly<Record<`data-${string}`, string | undefined>>
