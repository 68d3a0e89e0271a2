import { useNow } from '@quorvel/core/agents/use-now.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import {
  describeRateLimits,
  runtimeReportsRateLimits,
  tightestRateLimitWindow,
} from '@quorvel/core/usage/rate-limits.ts'
import { runtimeRateLimitsOptions } from '@quorvel/core/usage/runtime-usage-queries.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'
import { FILL_TONE, shownShare, TEXT_TONE } from './meter.tsx'
import { useRateLimitText } from './use-rate-limit-text.ts'

interface RateLimitCellProps {
  runtime: Pick<AgentRuntime, 'id' | 'provider'>
  /** Whether the viewer may read the runtime's usage. */
  enabled: boolean
}

/** Shows the rate limit that is closest to being reached, in a list of runtimes. */
export function RateLimitCell({ runtime, enabled }: RateLimitCellProps) {
  const { windowLabel, shortLabel, usage, reset } = useRateLimitText()
  const now = useNow()
  const { data } = useQuery({
    ...runtimeRateLimitsOptions(runtime.id),
    enabled: enabled && runtimeReportsRateLimits(runtime.provider),
  })
  const views = describeRateLimits(data?.rate_limits, now)
  const tightest = tightestRateLimitWindow(views)
  if (!tightest) return <CollectionEmptyValue />
  const share = tightest.limited ? Math.max(100, tightest.used ?? 100) : tightest.used
  return (
    <TooltipHint
      label={
        <span className="flex flex-col">
          {views.map((view, index) => (
            <span key={index}>{[windowLabel(view.window), usage(view), reset(view)].filter(Boolean).join(' · ')}</span>
          ))}
        </span>
      }
    >
      <span className="flex items-center gap-2">
        <span aria-hidden className="flex w-10 flex-none flex-col gap-0.5">
          {views.slice(0, 2).map((view, index) => (
            <span key={index} className={cn('overflow-hidden rounded-full bg-muted', index === 0 ? 'h-1' : 'h-0.5')}>
              <span
                className={cn('block h-full rounded-full', FILL_TONE[view.tone])}
                style={{ width: `${shownShare(view)}%` }}
              />
            </span>
          ))}
        </span>
        <span className={cn('tabular-nums', TEXT_TONE[tightest.tone])}>
          {share === undefined ? shortLabel(tightest.window) : `${Math.round(share)}%`}
        </span>
      </span>
    </TooltipHint>
  )
}
