import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import type { PanelSide } from './place-panel.ts'

const atRest = { opacity: 1, transform: 'none' }
/** The hidden state: slightly closer to the trigger and smaller. */
const away = (side: PanelSide) => ({ opacity: 0, transform: `translateY(${side === 'top' ? 4 : -4}px) scale(0.97)` })

export function arrive(panel: HTMLElement, side: PanelSide): void {
  panel.style.transformOrigin = side === 'top' ? 'bottom left' : 'top left'
  if (prefersReducedMotion()) return
  panel.animate([away(side), atRest], { duration: UI_MOTION_DURATION.fast * 1000, easing: UI_EASE_OUT_CSS })
}

/** Plays the closing animation, then calls back so that the panel can be removed. */
export function leave(panel: HTMLElement, side: PanelSide, onLeft: () => void): void {
  panel.style.pointerEvents = 'none'
  if (prefersReducedMotion()) {
    onLeft()
    return
  }
  const motion = panel.animate([atRest, away(side)], {
    duration: UI_MOTION_DURATION.micro * 1000,
    easing: 'cubic-bezier(0.4, 0, 1, 1)',
    fill: 'forwards',
  })
  motion.addEventListener('finish', onLeft)
  motion.addEventListener('cancel', onLeft)
}
