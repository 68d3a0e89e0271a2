import { PreviewCard as Base } from '@base-ui/react/preview-card'
import { cn } from '@quorvel/core/lib/cn.ts'
import { stopPropagation } from '../lib/event-handlers.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { popupMotion, popupSurface } from '../lib/popup.ts'

export const HoverCard = Base.Root

/**
 * Base UI opens the card on `mouseenter`, which the browser also fires when the page moves under a resting pointer, for
 * example while somebody is typing. This delays the event until the pointer moves.
 */
function enterOnMove(trigger: HTMLElement | null): void {
  const enter = () => trigger?.dispatchEvent(new MouseEvent('mouseenter'))
  const delay = (event: MouseEvent) => {
    if (!event.isTrusted) return
    event.stopImmediatePropagation()
    trigger?.addEventListener('mousemove', enter, { once: true })
  }
  trigger?.addEventListener('mouseenter', delay, true)
}

export function HoverCardTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger ref={enterOnMove} data-slot="hover-card-trigger" {...props} />
}

export interface HoverCardContentProps
  extends
    PlainClass<Base.Popup.Props>,
    Pick<Base.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor'> {}

export function HoverCardContent({
  side = 'bottom',
  sideOffset = 4,
  align = 'center',
  alignOffset = 4,
  anchor,
  className,
  ...props
}: HoverCardContentProps) {
  return (
    <Base.Portal data-slot="hover-card-portal">
      <Base.Positioner
        {...{ side, sideOffset, align, alignOffset, anchor }}
        className="z-50"
        // React events bubble from the card's portal to the row that contains the card. Without these handlers, a click
        // in the card would also count as a click on the row.
        onClick={stopPropagation}
        onContextMenu={stopPropagation}
        onAuxClick={stopPropagation}
        onDoubleClick={stopPropagation}
      >
        <Base.Popup
          data-slot="hover-card-content"
          className={cn(popupSurface, popupMotion, 'w-64 rounded-popover p-3.5 text-label font-normal', className)}
          {...props}
        />
      </Base.Positioner>
    </Base.Portal>
  )
}
