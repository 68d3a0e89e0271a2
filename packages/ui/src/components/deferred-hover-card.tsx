import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { useHover } from '../hooks/use-hover.ts'
import { HoverCard, HoverCardContent, type HoverCardContentProps } from './hover-card.tsx'

const FOCUSABLE_ANCESTOR_SELECTOR = 'a, button, [role=link], [role=button]'

/** Removes the trigger from the tab order if it is inside a focusable row. */
function markTabStop(trigger: HTMLElement | null): void {
  if (trigger) trigger.tabIndex = trigger.parentElement?.closest(FOCUSABLE_ANCESTOR_SELECTOR) ? -1 : 0
}

/** Whether the trigger is inside a button whose menu or picker is open. The card would cover it. */
const isInOpenButton = (trigger: HTMLElement | null) => Boolean(trigger?.closest('[aria-haspopup][aria-expanded=true]'))

export interface DeferredHoverCardProps {
  content: ReactNode
  openDelay: number
  /** The delay before the card closes. It must be long enough to move the pointer from the trigger to the card. */
  closeDelay: number
  /** The delay before the card opens on keyboard focus. */
  focusDelay?: number
  align?: HoverCardContentProps['align']
  className?: string
  contentClassName?: string
  children: ReactNode
}

/** A hover card for triggers in long lists. Nothing is mounted until the trigger is first hovered or focused. */
export function DeferredHoverCard({
  content,
  openDelay,
  closeDelay,
  focusDelay = openDelay,
  align = 'start',
  className,
  contentClassName,
  children,
}: DeferredHoverCardProps) {
  const trigger = useRef<HTMLSpanElement>(null)
  const timer = useRef<number>(undefined)
  const [isUsed, setUsed] = useState(false)
  const [open, setOpen] = useState(false)
  useEffect(() => {
    markTabStop(trigger.current)
    return () => clearTimeout(timer.current)
  }, [])

  useEffect(() => {
    if (!open) return undefined
    // A picker that is opened by keyboard takes the focus, while the pointer still rests on the trigger.
    const closeForPopup = () => isInOpenButton(trigger.current) && setOpen(false)
    document.addEventListener('focusin', closeForPopup)
    return () => document.removeEventListener('focusin', closeForPopup)
  }, [open])

  const change = (next: boolean, delay: number) => {
    clearTimeout(timer.current)
    timer.current = window.setTimeout(() => setOpen(next && !isInOpenButton(trigger.current)), delay)
  }
  const show = (delay: number) => {
    setUsed(true)
    change(true, open ? 0 : delay)
  }
  const hide = () => change(false, closeDelay)
  const hideNow = () => {
    clearTimeout(timer.current)
    setOpen(false)
  }
  const hoverHandlers = useHover(({ pointerType }) => pointerType !== 'touch' && show(openDelay), hide)

  return (
    <>
      <span
        ref={trigger}
        data-slot="hover-card-trigger"
        className={cn('outline-none focus-visible:ring-2 focus-visible:ring-ring', className)}
        {...hoverHandlers}
        onPointerDown={hideNow}
        onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && show(focusDelay)}
        onBlur={hide}
      >
        {children}
      </span>
      {isUsed && (
        <HoverCard open={open} onOpenChange={(next) => !next && hideNow()}>
          <HoverCardContent
            anchor={trigger}
            align={align}
            className={contentClassName}
            onPointerEnter={() => change(true, 0)}
            onPointerLeave={hide}
          >
            {content}
          </HoverCardContent>
        </HoverCard>
      )}
    </>
  )
}
