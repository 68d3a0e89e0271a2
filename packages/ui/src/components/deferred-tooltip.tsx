import { useRender } from '@base-ui/react/use-render'
import { useEffect, useRef, useState, type PointerEvent, type ReactElement, type ReactNode } from 'react'
import { isTooltipInstantPhase, Tooltip, TooltipContent, type TooltipContentProps } from './tooltip.tsx'

const OPEN_DELAY_MS = 500

/**
 * Counts key presses, to tell keyboard focus from focus set by a click or script while the pointer is over the trigger.
 */
let keyPresses = 0
let isCounting = false
function countKeyPresses(): void {
  if (isCounting) return
  isCounting = true
  document.addEventListener('keydown', () => (keyPresses += 1), { capture: true })
}

/** Whether the element's own menu or popover is open. The tooltip would cover it. */
const hasOpenPopup = (element: Element): boolean =>
  element.hasAttribute('data-popup-open') ||
  (element.getAttribute('aria-expanded') === 'true' && (element.getAttribute('aria-haspopup') ?? 'false') !== 'false')

export interface DeferredTooltipProps {
  trigger: ReactElement
  content: ReactNode
  side?: TooltipContentProps['side']
  shouldOpen?: (element: Element) => boolean
  /** Also open the tooltip on keyboard focus. */
  openOnFocus?: boolean
  contentClassName?: string
}

/** A tooltip for triggers in long lists. Nothing is mounted until the trigger is first hovered. */
export function DeferredTooltip({
  trigger,
  content,
  side,
  shouldOpen,
  openOnFocus = false,
  contentClassName,
}: DeferredTooltipProps) {
  const element = useRef<HTMLElement>(null)
  const [isWarm, setWarm] = useState(false)
  const [open, setOpen] = useState(false)
  const timer = useRef<number>(undefined)
  const hover = useRef({ isHovering: false, isNested: false, keyPresses: 0 })
  const isPointerFocus = useRef(false)
  useEffect(() => () => clearTimeout(timer.current), [])

  const openIfAllowed = () => {
    const target = element.current
    if (target && !hover.current.isNested && !hasOpenPopup(target) && (shouldOpen?.(target) ?? true)) setOpen(true)
  }
  const arm = () => {
    clearTimeout(timer.current)
    timer.current = window.setTimeout(openIfAllowed, isTooltipInstantPhase() ? 0 : OPEN_DELAY_MS)
  }
  const close = () => {
    clearTimeout(timer.current)
    setOpen(false)
  }
  const handlers = {
    onPointerEnter: () => {
      if (openOnFocus) countKeyPresses()
      hover.current = { isHovering: true, isNested: false, keyPresses }
      setWarm(true)
      arm()
    },
    onPointerOver: ({ target }: PointerEvent) => {
      const nearest = target instanceof Element ? target.closest('[data-trigger=tooltip]') : null
      const isNested = nearest !== null && nearest !== element.current && !!element.current?.contains(nearest)
      if (isNested === hover.current.isNested) return
      hover.current.isNested = isNested
      if (isNested) close()
      else arm()
    },
    onPointerLeave: () => {
      hover.current = { ...hover.current, isHovering: false, isNested: false }
      close()
    },
    onPointerDown: () => {
      isPointerFocus.current = true
      // The browser fires the focus event of this press before the timeout, so `onFocus` can still see the flag.
      setTimeout(() => (isPointerFocus.current = false))
      close()
    },
    onFocus: () => {
      if (!openOnFocus) return
      const { isHovering, keyPresses: before } = hover.current
      const isByKey = !isPointerFocus.current && !(isHovering && keyPresses === before)
      isPointerFocus.current = false
      if (!isByKey) return
      setWarm(true)
      clearTimeout(timer.current)
      openIfAllowed()
    },
    onBlur: () => {
      isPointerFocus.current = false
      close()
    },
  }
  // Adds the handlers to the trigger without an extra element. Its own handlers run first, and it isn't remounted when
  // the tooltip is added.
  const shownTrigger = useRender({ render: trigger, ref: element, props: handlers })
  return (
    <>
      {shownTrigger}
      {isWarm && (
        <Tooltip open={open} onOpenChange={setOpen}>
          <TooltipContent side={side} anchor={element} className={contentClassName}>
            {content}
          </TooltipContent>
        </Tooltip>
      )}
    </>
  )
}
