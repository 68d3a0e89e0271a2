import type { InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { prefersReducedMotion, UI_EASE_IN, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { useAreRowsHeld } from '../../popups/held-rows.ts'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

interface InboxTabBodyProps {
  tab: InboxTab
  /** Whether the open tab is still waiting for its first response. */
  loading: boolean
  /** The open tab's list. */
  children: ReactNode
}

const easeIn = `cubic-bezier(${UI_EASE_IN.join(', ')})`
const ms = (seconds: number) => seconds * 1000

/**
 * Animates the change between the lists of two tabs. The container keeps its height until the new list has loaded, and then changes it only
 * once, so that the sections below don't jump.
 */
export function InboxTabBody({ tab, loading, children }: InboxTabBodyProps) {
  const box = useRef<HTMLDivElement>(null)
  const [shownTab, setShownTab] = useState(tab)
  const [heldHeight, setHeldHeight] = useState<number | null>(null)
  const isSwitching = shownTab !== tab
  const shown = useLastWhileOpen(!isSwitching, children)

  // While rows are held, the inbox keeps its height when a finished issue leaves it, so that the lists below don't
  // move.
  const areRowsHeld = useAreRowsHeld()
  useLayoutEffect(() => {
    if (box.current) box.current.style.minHeight = areRowsHeld ? `${box.current.offsetHeight}px` : ''
  }, [areRowsHeld])

  // Fades out the old list, without changing the container's height.
  useLayoutEffect(() => {
    const element = box.current
    if (!isSwitching || !element) return undefined
    const next = () => setShownTab(tab)
    if (prefersReducedMotion()) {
      next()
      return undefined
    }
    setHeldHeight((held) => held ?? element.offsetHeight)
    const timing = { duration: ms(UI_MOTION_DURATION.micro), easing: easeIn }
    const leaving = element.firstElementChild?.animate([{ opacity: 1 }, { opacity: 0 }], {
      ...timing,
      fill: 'forwards',
    })
    if (!leaving) {
      next()
      return undefined
    }
    leaving.onfinish = next
    return () => leaving.cancel()
  }, [isSwitching, tab])

  // Fades in the new list and animates the container to its height.
  const isHeld = heldHeight !== null && !isSwitching && !loading
  useLayoutEffect(() => {
    const element = box.current
    const list = element?.firstElementChild
    if (!isHeld || !element || !list) return undefined
    list.animate([{ opacity: 0 }, { opacity: 1 }], { duration: ms(UI_MOTION_DURATION.fast), easing: UI_EASE_OUT_CSS })
    const moving = element.animate([{ height: `${heldHeight}px` }, { height: `${list.scrollHeight}px` }], {
      duration: ms(UI_MOTION_DURATION.standard),
      easing: UI_EASE_OUT_CSS,
    })
    moving.onfinish = () => setHeldHeight(null)
    return () => moving.cancel()
  }, [isHeld, heldHeight])

  const isHidden = heldHeight !== null && !isSwitching && loading
  return (
    <div ref={box} data-inbox-body style={heldHeight === null ? undefined : { height: heldHeight, overflow: 'clip' }}>
      <div key={shownTab}>{!isHidden && shown}</div>
    </div>
  )
}
