/** Curves and durations (in seconds) for motion that CSS cannot express; CSS reads `--ease-out` and `--duration-*`. */
export const UI_EASE_OUT = [0.23, 1, 0.32, 1] as const
export const UI_EASE_IN = [0.55, 0, 0.85, 0.36] as const
export const UI_EASE_OUT_CSS = `cubic-bezier(${UI_EASE_OUT.join(', ')})`
export const UI_MOTION_DURATION = { micro: 0.1, fast: 0.15, standard: 0.2 } as const

/** Whether the person asked their system for less motion, at this moment. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}

/** For what marks the chosen one of a few and moves to the next: a CSS easing that goes a little too far and comes back. */
export const UI_INDICATOR_SPRING = {
  duration: 0.35,
  easing:
    'linear(0, 0.076, 0.238, 0.422, 0.592, 0.732, 0.837, 0.912, 0.961, 0.99, 1.006, 1.013, 1.015, 1.014, 1.011, 1.005, 1)',
} as const
