import type { ActivityDay } from '@quorvel/core/agents/activity.ts'
import { SPARKLINE_PARTS } from './work-display.ts'
import { sparklineColumns } from './sparkline-columns.ts'

interface SparklineProps {
  /** The runs of each day, oldest first. */
  buckets: readonly ActivityDay[]
  /** The size of the SVG's coordinate system. The displayed size is set by `className`. */
  width: number
  height: number
  className?: string
}

/**
 * A small chart of an agent's runs for each day. Each column has failed runs at the top and completed ones at the
 * bottom.
 */
export function Sparkline({ buckets, width, height, className }: SparklineProps) {
  return (
    <svg aria-hidden viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none" className={className}>
      {buckets.length > 0 && <rect x={0} y={height - 1} width={width} height={1} {...SPARKLINE_PARTS.baseline} />}
      {sparklineColumns(buckets, width, height).map((column) => {
        const { index, x, top, failed, other, completed } = column
        const parts = [
          { part: 'failed', y: top, height: failed },
          { part: 'other', y: top + failed, height: other },
          { part: 'completed', y: top + failed + other, height: completed },
        ] as const
        return parts
          .filter((part) => part.height > 0)
          .map(({ part, ...place }) => (
            <rect key={`${index} ${part}`} x={x} width={column.width} {...place} {...SPARKLINE_PARTS[part]} />
          ))
      })}
    </svg>
  )
}
