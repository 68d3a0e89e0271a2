import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useLayoutEffect, useRef, useState, type RefObject } from 'react'

/** Animates the height of the sidebar slot around an element. Without a slot, or with reduced motion, nothing runs. */
export function fold(element: Element | null, open: boolean): Animation | undefined {
  const slot = element?.closest('[data-issue-sidebar-section]')
  if (!slot?.animate || prefersReducedMotion()) return undefined
  const { height } = slot.getBoundingClientRect()
  return slot.animate(
    [
      { height: '0px', opacity: 0, overflow: 'hidden' },
      { height: `${height}px`, opacity: 1, overflow: 'hidden' },
    ],
    {
      duration: (open ? UI_MOTION_DURATION.fast : UI_MOTION_DURATION.micro) * 1000,
      easing: UI_EASE_OUT_CSS,
      // A closed slot stays closed until the section has unmounted.
      ...(!open && { direction: 'reverse', fill: 'forwards' }),
    },
  )
}

interface SidebarRevealOptions {
  /** The sidebar asks for the section although it is empty, with its form open. */
  reveal: boolean
  hasContent: boolean
  onRevealEnd?: (() => void) | undefined
}

interface SidebarReveal {
  /** A ref for the root element of the section. */
  ref: RefObject<HTMLElement | null>
  /** Whether the section renders anything. */
  shown: boolean
  /** Call this when the revealed form closes. */
  end: () => void
}

/** Expands an empty sidebar section when its form is opened, and collapses it again if it stays empty. */
export function useSidebarRevealMotion({ reveal, hasContent, onRevealEnd }: SidebarRevealOptions): SidebarReveal {
  const ref = useRef<HTMLElement>(null)
  const [leaving, setLeaving] = useState(false)
  const folding = leaving && !reveal && !hasContent

  useLayoutEffect(() => {
    if (!reveal) return undefined
    const animation = fold(ref.current, true)
    return () => animation?.cancel()
  }, [reveal])

  useLayoutEffect(() => {
    if (!leaving) return undefined
    const animation = folding ? fold(ref.current, false) : undefined
    if (!animation) {
      setLeaving(false)
      return undefined
    }
    let isCurrent = true
    const finish = () => {
      if (isCurrent) setLeaving(false)
    }
    // A cancelled animation rejects. The one that replaced it continues.
    animation.finished.then(finish, () => {})
    return () => {
      isCurrent = false
      animation.cancel()
    }
  }, [leaving, folding])

  const end = () => {
    setLeaving(true)
    onRevealEnd?.()
  }
  return { ref, shown: hasContent || reveal || leaving, end }
}
