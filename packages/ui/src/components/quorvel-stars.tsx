import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { starPath } from '../lib/quorvel-brand.ts'

const THIN_STAR = starPath(4)
/** The delay in seconds between the animations of neighbouring stars. */
const STAR_STAGGER_S = 0.06
/** The gap between two stars, relative to a star's width. */
const ROW_GAP = 0.3
const step = 100 * (1 + ROW_GAP)

const entrance = (seconds: number | undefined) =>
  seconds === undefined
    ? {}
    : { className: 'quorvel-star-enter', style: { animationDelay: `${Math.round(seconds * 1000) / 1000}s` } }

export interface QuorvelStarRowProps extends ComponentProps<'svg'> {
  /** The number of stars. There is one for each teammate. */
  count: number
  /** Animates the stars one after another. */
  join?: boolean
  /** The delay in seconds before the first star appears. */
  delay?: number
  lastClassName?: string
}

/** A row of thin stars. */
export const QuorvelStarRow = ({
  count,
  join = false,
  delay = 0,
  lastClassName,
  className,
  ...props
}: QuorvelStarRowProps) => (
  <svg
    aria-hidden
    viewBox={`0 0 ${(count - 1) * step + 100} 100`}
    fill="currentColor"
    className={cn('block', className)}
    {...props}
  >
    {Array.from({ length: count }, (_star, index) => {
      const isLast = index === count - 1
      // The last star, for the newest teammate, appears after a short pause.
      const motion = entrance(join ? delay + index * STAR_STAGGER_S + (isLast ? 0.3 : 0) : undefined)
      return (
        <g key={index} transform={`translate(${index * step} 0)`}>
          <path d={THIN_STAR} {...motion} className={cn(motion.className, isLast && lastClassName)} />
        </g>
      )
    })}
  </svg>
)

export interface QuorvelBleedMarkProps extends ComponentProps<'svg'> {
  /** The delay in seconds before the star appears. Without it, the star isn't animated. */
  enterDelay?: number
}

/** A large thin star that is cropped by its container. */
export const QuorvelBleedMark = ({ enterDelay, className, ...props }: QuorvelBleedMarkProps) => (
  <svg aria-hidden viewBox="0 0 100 100" fill="currentColor" className={cn('block', className)} {...props}>
    <path d={THIN_STAR} {...entrance(enterDelay)} />
  </svg>
)

const STAR = starPath()

/** The brand's star, at the size of an icon. */
export const QuorvelStar = ({ className, ...props }: ComponentProps<'svg'>) => (
  <svg aria-hidden viewBox="0 0 100 100" fill="currentColor" className={cn('size-3.5 flex-none', className)} {...props}>
    <path d={STAR} />
  </svg>
)
