import { cn } from '@quorvel/core/lib/cn.ts'
import type { CSSProperties } from 'react'
import { UI_INDICATOR_SPRING } from '../lib/motion.ts'

const spring: CSSProperties = {
  transitionDuration: `${UI_INDICATOR_SPRING.duration}s`,
  transitionTimingFunction: UI_INDICATOR_SPRING.easing,
}

/**
 * The background of the selected segment. The segment is its CSS anchor, so the browser moves it: the container needs
 * `relative isolate [anchor-scope:--chosen]`, the selected segment `[anchor-name:--chosen]`.
 */
export const SegmentIndicator = ({ className }: { className?: string }) => (
  <span
    aria-hidden
    data-slot="segmented-indicator"
    style={spring}
    className={cn(
      'absolute top-[anchor(top)] left-[anchor(left)] -z-1 h-[anchor-size(height)] w-[anchor-size(width)]',
      'rounded-[calc(var(--button-radius)-2px)] bg-surface-raised shadow-surface [position-anchor:--chosen]',
      'transition-[left,width] motion-reduce:transition-none',
      'dark:bg-[color-mix(in_oklab,var(--accent),var(--foreground)_9%)]',
      className,
    )}
  />
)
