import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'

/** Durations of the animations in milliseconds. */
export const FAST_MS = UI_MOTION_DURATION.fast * 1000
export const MICRO_MS = UI_MOTION_DURATION.micro * 1000

/** Fades an element in, from `translate` px below its place if given. The caller cancels the animation when it is superseded. */
export function revealElement(
  element: Element | null | undefined,
  duration: number,
  translate = 0,
): Animation | undefined {
  if (!element?.animate || prefersReducedMotion()) return undefined
  const shift = translate !== 0
  return element.animate(
    [
      { opacity: 0, ...(shift && { transform: `translateY(${translate}px)` }) },
      { opacity: 1, ...(shift && { transform: 'none' }) },
    ],
    { duration, easing: UI_EASE_OUT_CSS },
  )
}
