import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'
import { useLayoutEffect, useRef, type MouseEvent } from 'react'
import { FAST_MS, MICRO_MS, revealElement } from './reveal-element.ts'

/**
 * Turns the chevron of a disclosure and fades its content in, after a click only: the keyboard toggles without motion. The chevron itself
 * must have its final rotation as a style, and no transition.
 */
export function useRunDisclosureMotion(open: boolean) {
  const chevronRef = useRef<SVGSVGElement>(null)
  const contentRef = useRef<HTMLDivElement>(null)
  const request = useRef<{ from: string }>(undefined)
  const toggle = useRef<Element>(undefined)

  /** Call it in the toggle's click handler, before the state changes. */
  const onTrigger = ({ detail, currentTarget }: MouseEvent) => {
    const byPointer = detail > 0
    toggle.current = !byPointer && document.activeElement === currentTarget ? currentTarget : undefined
    const chevron = chevronRef.current
    const rotation = chevron ? getComputedStyle(chevron).rotate : 'none'
    request.current = byPointer ? { from: rotation === 'none' ? (open ? '90deg' : '0deg') : rotation } : undefined
  }

  const wasOpen = useRef(open)
  useLayoutEffect(() => {
    if (wasOpen.current === open) return undefined
    wasOpen.current = open
    const requested = request.current
    const toggled = toggle.current
    request.current = undefined
    toggle.current = undefined
    if (toggled && !toggled.isConnected && document.activeElement === document.body)
      chevronRef.current?.closest<HTMLElement>('button, summary')?.focus({ preventScroll: true })
    if (!requested || prefersReducedMotion()) return undefined
    const rotation = chevronRef.current?.animate?.([{ rotate: requested.from }, { rotate: open ? '90deg' : '0deg' }], {
      duration: open ? FAST_MS : MICRO_MS,
      easing: UI_EASE_OUT_CSS,
    })
    const reveal = open ? revealElement(contentRef.current, FAST_MS, -3) : undefined
    return () => {
      rotation?.cancel()
      reveal?.cancel()
    }
  }, [open])
  return { chevronRef, contentRef, onTrigger }
}
