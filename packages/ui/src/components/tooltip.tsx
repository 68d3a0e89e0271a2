import { Tooltip as Base } from '@base-ui/react/tooltip'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useRef } from 'react'
import type { PlainClass } from '../lib/plain-class.ts'
import { popupMotion } from '../lib/popup.ts'

/**
 * Sets the delay for all tooltips inside it. Render it once around the page. After one tooltip was shown, others open
 * immediately.
 */
export function TooltipProvider({ delay = 500, ...props }: Base.Provider.Props) {
  return <Base.Provider delay={delay} {...props} />
}

/** Escape hides the tooltip and also closes what is open around it, such as a dialog or side panel. */
export function Tooltip({ onOpenChange, ...props }: Base.Root.Props) {
  const actions = useRef<Base.Root.Actions>(null)
  return (
    <Base.Root
      actionsRef={actions}
      onOpenChange={(open, details) => {
        if (details.reason !== 'escape-key') return onOpenChange?.(open, details)
        // By default, Base UI calls `preventDefault` and `stopPropagation`, so Escape wouldn't close the dialog or panel.
        details.cancel()
        details.allowPropagation()
        actions.current?.close()
      }}
      {...props}
    />
  )
}

/**
 * The element that shows a tooltip on hover. It sets no `data-slot`, so that a button keeps its own, which themes use
 * as a selector.
 */
export function TooltipTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-trigger="tooltip" {...props} />
}

/**
 * The time in ms after a tooltip has closed during which the next one opens without a delay. Must equal Base UI's value
 * for its own tooltips.
 */
const INSTANT_PHASE_MS = 400
let shown = 0
let lastShownAt = -Infinity

/** Whether a tooltip is or was just visible, so that the next one needs no delay. */
export const isTooltipInstantPhase = (): boolean => shown > 0 || performance.now() - lastShownAt < INSTANT_PHASE_MS

/** Records while a tooltip is visible. It is rendered inside each popup, so it is only mounted during that time. */
function InstantPhase() {
  useEffect(() => {
    shown += 1
    return () => {
      shown -= 1
      lastShownAt = performance.now()
    }
  }, [])
  return null
}

export interface TooltipContentProps
  extends
    PlainClass<Base.Popup.Props>,
    Pick<Base.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor'> {}

export function TooltipContent({
  side = 'top',
  sideOffset = 6,
  align = 'center',
  alignOffset = 0,
  anchor,
  className,
  children,
  ...props
}: TooltipContentProps) {
  return (
    <Base.Portal>
      {/* Presses go through the tooltip to the button that it covers. */}
      <Base.Positioner {...{ side, sideOffset, align, alignOffset, anchor }} className="pointer-events-none z-50">
        <Base.Popup
          data-slot="tooltip-content"
          className={cn(
            'flex max-w-xs items-center gap-2 rounded-tooltip bg-primary px-2 py-[5px] text-caption text-primary-foreground',
            'wrap-anywhere',
            popupMotion,
            className,
          )}
          {...props}
        >
          {children}
          <InstantPhase />
        </Base.Popup>
      </Base.Positioner>
    </Base.Portal>
  )
}
