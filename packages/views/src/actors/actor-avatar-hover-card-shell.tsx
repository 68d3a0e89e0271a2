import { HoverCard, HoverCardContent } from '@quorvel/ui/components/hover-card.tsx'
import { useEffect, useRef, useState, type ReactNode } from 'react'

const OPEN_DELAY_MS = 600
/** Long enough for the pointer to cross from the avatar into its card. */
const CLOSE_DELAY_MS = 300

const FOCUSABLE_ANCESTOR_SELECTOR = 'a, button, [role=link], [role=button]'

/** A row that can be focused itself gets no second tab stop inside. */
function markTabStop(trigger: HTMLElement | null): void {
  if (trigger) trigger.tabIndex = trigger.parentElement?.closest(FOCUSABLE_ANCESTOR_SELECTOR) ? -1 : 0
}

/** The card would lie over the picker or the menu of the button that the avatar stands in. */
const isInOpenButton = (trigger: HTMLElement | null) => Boolean(trigger?.closest('[aria-haspopup][aria-expanded=true]'))

/** A card about whoever the avatar inside shows. Lists have hundreds, so it creates nothing until the pointer rests there. */
export function ActorAvatarHoverCardShell({ content, children }: { content: ReactNode; children: ReactNode }) {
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
  const show = () => {
    setUsed(true)
    change(true, open ? 0 : OPEN_DELAY_MS)
  }
  const hide = () => change(false, CLOSE_DELAY_MS)
  const hideNow = () => {
    clearTimeout(timer.current)
    setOpen(false)
  }

  return (
    <>
      <span
        ref={trigger}
        data-slot="hover-card-trigger"
        className="inline-flex flex-none rounded-full align-middle outline-none focus-visible:ring-2 focus-visible:ring-ring"
        // React tells of no entering when what lay under the pointer before has gone meanwhile.
        onPointerOver={({ pointerType }) => pointerType !== 'touch' && show()}
        onPointerLeave={hide}
        onPointerDown={hideNow}
        onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && show()}
        onBlur={hide}
      >
        {children}
      </span>
      {isUsed && (
        <HoverCard open={open} onOpenChange={(next) => !next && hideNow()}>
          <HoverCardContent
            anchor={trigger}
            align="start"
            className="w-72"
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
