import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { WORDMARK } from '../lib/quorvel-brand.ts'

/** Between the starts of neighbouring letters. */
const LETTER_MS = 90
/** From the start of the first letter to the entrance of the star. */
const STAR_AFTER_MS = 820

export interface QuorvelWordmarkProps extends ComponentProps<'svg'> {
  /** Has the word written letter by letter, starting after this time. */
  writeDelayMs?: number
  /** Accessible name. */
  title?: string
  /** Sets the height; the width follows. */
  className?: string
}

/** The product's name in its own letters, in the colour of the text around it. */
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
