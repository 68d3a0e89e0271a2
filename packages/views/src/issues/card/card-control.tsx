import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import type { PointerEvent, ReactNode, SyntheticEvent } from 'react'

/**
 * Prevents the browser from dragging the surrounding card. The card is a link, and browsers start to drag a link when the mouse moves after
 * a press on any of its children. Elements inside the control can still be dragged.
 */
export function blockEnclosingDrag(control: Element): void {
  const page = control.ownerDocument
  const drags = new AbortController()
  const options = { capture: true, signal: drags.signal }
  page.addEventListener(
    'dragstart',
    (event) => {
      if (event.target instanceof Node && event.target.contains(control)) event.preventDefault()
    },
    options,
  )
  for (const end of ['pointerup', 'pointercancel']) page.addEventListener(end, () => drags.abort(), options)
}

const press = (event: PointerEvent) => {
  event.stopPropagation()
  blockEnclosingDrag(event.currentTarget)
}
const stayHere = (event: SyntheticEvent) => {
  event.preventDefault()
  event.stopPropagation()
}

/** Wrap pickers on a card in this. Clicking a picker then neither opens the issue nor drags the card. */
export const CardControl = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span
    role="presentation"
    {...noDrag}
    className={className}
    onPointerDown={press}
    onMouseDown={stopPropagation}
    onClick={stayHere}
    onAuxClick={stayHere}
  >
    {children}
  </span>
)
