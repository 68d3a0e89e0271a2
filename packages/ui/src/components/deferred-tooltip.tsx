import { useRender } from '@base-ui/react/use-render'
import { useEffect, useRef, useState, type PointerEvent, type ReactElement, type ReactNode } from 'react'
import { wasLastInputKey } from '../lib/last-input.ts'
import { isTooltipInstantPhase, Tooltip, TooltipContent, type TooltipContentProps } from './tooltip.tsx'

const OPEN_DELAY_MS = 500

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
  /** Whether the pointer is over a tooltip's trigger inside this one. */
  const isNested = useRef(false)
  useEffect(() => () => clearTimeout(timer.current), [])

  const openIfAllowed = () => {
    const target = element.current
    if (target && !isNested.current && !hasOpenPopup(target) && (shouldOpen?.(target) ?? true)) setOpen(true)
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
      isNested.current = false
      setWarm(true)
      arm()
    },
    onPointerOver: ({ target }: PointerEvent) => {
      const nearest = target instanceof Element ? target.closest('[data-trigger=tooltip]') : null
      const isNowNested = nearest !== null && nearest !== element.current && !!element.current?.contains(nearest)
      if (isNowNested === isNested.current) return
      isNested.current = isNowNested
      if (isNowNested) close()
      else arm()
    },
    onPointerLeave: () => {
      isNested.current = false
      close()
    },
    onPointerDown: close,
    onFocus: () => {
      if (!openOnFocus || !wasLastInputKey()) return
      setWarm(true)
      clearTimeout(timer.current)
      openIfAllowed()
    },
    onBlur: close,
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
