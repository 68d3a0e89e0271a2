/*
 * Renders three drag areas for the left edge, the top edge and the corner between them, and
 * reports a press together with its direction.
 */
import type { PointerEvent } from 'react'
import type { ResizeDirection } from './use-chat-resize.ts'

interface ChatResizeHandlesProps {
  onDragStart: (event: PointerEvent<HTMLElement>, direction: ResizeDirection) => void
}

/**
 * Both edges start 1rem away from the corner, which leaves a free square for the corner handle of
 * that size.
 */
const handles: readonly [ResizeDirection, string][] = [
  ['left', 'top-4 bottom-0 left-0 w-1 cursor-col-resize'],
  ['top', 'top-0 right-0 left-4 h-1 cursor-row-resize'],
  ['corner', 'top-0 left-0 z-11 size-4 cursor-nw-resize'],
]

/** Invisible elements along the edges of the chat window. Dragging them changes its size. */
export const ChatResizeHandles = ({ onDragStart }: ChatResizeHandlesProps) =>
  handles.map(([direction, place]) => (
    <div
      key={direction}
      aria-hidden
      data-chat-resize={direction}
      className={`absolute z-10 touch-none ${place}`}
      onPointerDown={(event) => onDragStart(event, direction)}
    />
  ))
