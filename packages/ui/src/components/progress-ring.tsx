import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export interface ProgressRingProps extends ComponentProps<'svg'> {
  done: number
  total: number
  /** The ring's diameter in pixels. */
  size?: number
}

/** A ring that shows progress. The caller must also show the numbers as text. */
export function ProgressRing({ done, total, size = 14, className, ...props }: ProgressRingProps) {
  const share = total > 0 ? clamp(done / total, 0, 1) : 0
  const circle = { cx: 8, cy: 8, r: 6, fill: 'none', stroke: 'currentColor', strokeWidth: 2 }
  return (
    <svg
      data-slot="progress-ring"
      viewBox="0 0 16 16"
      width={size}
      height={size}
      aria-hidden
      className={cn('flex-none text-muted-foreground', className)}
      {...props}
    >
      <circle {...circle} className="opacity-25" />
      {share > 0 && (
        <circle
          {...circle}
          pathLength={1}
          strokeDasharray={`${share} 1`}
          strokeLinecap={share < 1 ? 'round' : 'butt'}
          transform="rotate(-90 8 8)"
        />
      )}
    </svg>
  )
}
