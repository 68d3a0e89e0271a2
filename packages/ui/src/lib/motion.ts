/** Easings and durations (in seconds) for JavaScript animations. CSS uses `--ease-out` and `--duration-*` instead. */
export const UI_EASE_OUT = [0.23, 1, 0.32, 1] as const
export const UI_EASE_IN = [0.55, 0, 0.85, 0.36] as const
export const UI_EASE_OUT_CSS = `cubic-bezier(${UI_EASE_OUT.join(', ')})`
export const UI_MOTION_DURATION = { micro: 0.1, fast: 0.15, standard: 0.2 } as const

/** Whether the system setting for reduced motion is currently enabled. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}

/** A slightly overshooting CSS easing for indicators that move to the selected item. */
export const UI_INDICATOR_SPRING = {
  duration: 0.35,
  easing:
    'linear(0, 0.076, 0.238, 0.422, 0.592, 0.732, 0.837, 0.912, 0.961, 0.99, 1.006, 1.013, 1.015, 1.014, 1.011, 1.005, 1)',
} as const
