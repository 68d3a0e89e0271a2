/*
 * Renders the outline's card and keeps it mounted until its exit animation has ended. `isPresent`
 * trails `isOpen`: it turns true in the same render that opens the card, and false when the exit
 * finishes or, without animation, at once. The layout effect animates in the current direction,
 * and its cleanup cancels that animation when the direction changes.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'
import { popupSurface } from '@quorvel/ui/lib/popup.ts'
import { useLayoutEffect, useState, type ComponentProps, type RefObject } from 'react'
import { FAST_MS, MICRO_MS } from '../runs/motion/reveal-element.ts'

interface MinimapOutlineCardProps extends ComponentProps<'div'> {
  ref: RefObject<HTMLDivElement | null>
  isOpen: boolean
}

const shown = { opacity: 1, transform: 'none' }

/** The outline beside the rail. Unmounts after its exit animation. */
export function MinimapOutlineCard({ isOpen, ref, ...props }: MinimapOutlineCardProps) {
  const [isPresent, setPresent] = useState(isOpen)
  // Setting state during render makes React render again before it commits, so the element exists
  // by the time the layout effect reads the ref.
  if (isOpen && !isPresent) setPresent(true)
  useLayoutEffect(() => {
    const element = ref.current
    if (!element) return undefined
    const isStill = !element.animate || prefersReducedMotion()
    if (isOpen) {
      if (isStill) return undefined
      const entry = element.animate([{ opacity: 0, transform: 'translateX(6px) scale(0.97)' }, shown], {
        duration: FAST_MS,
        easing: UI_EASE_OUT_CSS,
      })
      return () => entry.cancel()
    }
    if (isStill) {
      setPresent(false)
      return undefined
    }
    // Filling forwards holds the last frame, or the card would flash back to full opacity before
    // it unmounts.
    const exit = element.animate([shown, { opacity: 0, transform: 'translateX(4px) scale(0.97)' }], {
      duration: MICRO_MS,
      easing: 'cubic-bezier(0.4, 0, 1, 1)',
      fill: 'forwards',
    })
    exit.onfinish = () => setPresent(false)
    // Cancelling does not fire `onfinish`, so a card that reopens during its exit stays mounted.
    return () => exit.cancel()
  }, [isOpen, ref])
  if (!isPresent) return null
  return (
    <div className="pointer-events-none absolute inset-y-6 right-8 flex w-80 max-w-[calc(100vw-4rem)] flex-col justify-center">
      <div
        ref={ref}
        {...props}
        className={cn(
          popupSurface,
          'flex max-h-full origin-right flex-col overflow-y-auto overscroll-contain rounded-card p-1.5',
          isOpen && 'pointer-events-auto',
        )}
      />
    </div>
  )
}
