import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import type { PointerEvent, ReactNode, SyntheticEvent } from 'react'

/**
 * A card is a link, and browsers let links be dragged away. A press on a control inside it must not begin that. What a control holds can
 * still be dragged by itself.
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

/** Around a picker on a card: a press there neither drags the card nor opens its issue. */
export const CardControl = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span
    role="presentation"
    {...noDrag}
    className={className}
    onPointerDown={press}
    onMouseDown={stopPropagation}
    onClick={stayHere}
    onAuxClick={stayHere}
    onKeyDown={stopPropagation}
  >
    {children}
  </span>
)
