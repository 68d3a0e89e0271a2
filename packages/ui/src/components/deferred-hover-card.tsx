import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { HoverCard, HoverCardContent, type HoverCardContentProps } from './hover-card.tsx'

const FOCUSABLE_ANCESTOR_SELECTOR = 'a, button, [role=link], [role=button]'

/** A row that can be focused itself gets no second tab stop inside. */
function markTabStop(trigger: HTMLElement | null): void {
  if (trigger) trigger.tabIndex = trigger.parentElement?.closest(FOCUSABLE_ANCESTOR_SELECTOR) ? -1 : 0
}

/** The card would lie over the picker or the menu of the button that the trigger stands in. */
const isInOpenButton = (trigger: HTMLElement | null) => Boolean(trigger?.closest('[aria-haspopup][aria-expanded=true]'))

export interface DeferredHoverCardProps {
  content: ReactNode
  openDelay: number
  /** Long enough for the pointer to cross from the trigger into the card. */
  closeDelay: number
  /** For the keyboard. */
  focusDelay?: number
  align?: HoverCardContentProps['align']
  className?: string
  contentClassName?: string
  children: ReactNode
}

/** For triggers that repeat by the hundred: a card that creates nothing until its trigger is first pointed at or focused. */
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
    // A picker that a key opens takes the focus, while the pointer stays where it is.
    const giveWay = () => isInOpenButton(trigger.current) && setOpen(false)
    document.addEventListener('focusin', giveWay)
    return () => document.removeEventListener('focusin', giveWay)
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

  return (
    <>
      <span
        ref={trigger}
        data-slot="hover-card-trigger"
        className={cn('outline-none focus-visible:ring-2 focus-visible:ring-ring', className)}
        // React tells of no entering when what lay under the pointer before has gone meanwhile.
        onPointerOver={({ pointerType }) => pointerType !== 'touch' && show(openDelay)}
        onPointerLeave={hide}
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
