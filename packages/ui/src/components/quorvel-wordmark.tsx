import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { WORDMARK } from '../lib/quorvel-brand.ts'

/** The delay in milliseconds between the animations of neighbouring letters. */
const LETTER_MS = 90
/** The delay in milliseconds between the first letter and the star. */
const STAR_AFTER_MS = 820

export interface QuorvelWordmarkProps extends ComponentProps<'svg'> {
  /** The delay in milliseconds before the letters appear one after another. Without it, the wordmark isn't animated. */
  writeDelayMs?: number
  /** The accessible name of the image. */
  title?: string
  /** Use it to set the height. The width is proportional. */
  className?: string
}

/** The product's wordmark in the current text colour. */
export const QuorvelWordmark = ({ writeDelayMs, title = 'Quorvel', className, ...props }: QuorvelWordmarkProps) => (
  <svg
    role="img"
    aria-label={title}
    viewBox={WORDMARK.viewBox}
    fill="none"
    stroke="currentColor"
    strokeWidth={16}
    className={cn('h-[1em] w-auto flex-none overflow-visible', className)}
    {...props}
  >
    {WORDMARK.letters.map(({ d, star }, index) => (
      <g key={d}>
        <path
          d={d}
          {...(writeDelayMs !== undefined && {
            pathLength: 1,
            className: 'quorvel-write',
            style: { animationDelay: `${writeDelayMs + index * LETTER_MS}ms` },
          })}
        />
        {star && (
          <path
            d={star}
            fill="currentColor"
            stroke="none"
            className={cn('quorvel-star', writeDelayMs !== undefined && 'quorvel-star-in')}
            style={writeDelayMs === undefined ? undefined : { animationDelay: `${writeDelayMs + STAR_AFTER_MS}ms` }}
          />
        )}
      </g>
    ))}
  </svg>
)
