import { useNow } from '@quorvel/core/agents/use-now.ts'
import { capitalized } from '@quorvel/core/lib/capitalized.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { describeRateLimits, type RateLimitWindowView } from '@quorvel/core/usage/rate-limits.ts'
import { runtimeRateLimitsOptions } from '@quorvel/core/usage/runtime-usage-queries.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { Gauge } from 'lucide-react'
import { ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { SectionFailure } from '../components/section-failure.tsx'
import { Meter, TEXT_TONE } from './meter.tsx'
import { useRateLimitText } from './use-rate-limit-text.ts'

/** Formats the provider's plan name, such as "max_20x", for display. */
const planLabel = (plan: string) => capitalized(plan.trim().replaceAll(/[_-]+/g, ' '))

/** Shows the rate limits of the provider account that a runtime uses. */
export function RateLimitSection({ runtime }: { runtime: Pick<AgentRuntime, 'id'> }) {
  const text = useRateLimitText()
  const { t } = text
  const timeAgo = useTimeAgo()
  const now = useNow()
  const { data, isPending, isError, refetch } = useQuery(runtimeRateLimitsOptions(runtime.id))
  if (isPending) return <Skeleton className="h-28 rounded-card" />
  if (isError && !data)
    return <SectionFailure text={t(($) => $.rate_limits.load_failed)} onRetry={() => void refetch()} />

  const snapshot = data.rate_limits
  const views = describeRateLimits(snapshot, now)
  if (!snapshot || (views.length === 0 && !snapshot.credits))
    return (
      <ObjectSectionEmpty
        icon={Gauge}
        title={t(($) => $.rate_limits.empty_title)}
        description={t(($) => $.rate_limits.empty_hint)}
      />
    )
  const { credits } = snapshot
  const plan = planLabel(snapshot.plan_type)
  return (
    <ObjectSectionCard>
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 px-4 py-2 text-caption text-muted-foreground">
        {plan && <Badge variant="secondary">{plan}</Badge>}
        <span className="min-w-0 flex-1">{t(($) => $.rate_limits.caption)}</span>
        <span>{t(($) => $.rate_limits.updated, { ago: timeAgo(snapshot.observed_at) })}</span>
      </div>
      {views.map((view, index) => (
        <WindowRow key={`${view.window.kind} ${index}`} view={view} />
      ))}
      {credits && (
        <div className="flex justify-between gap-4 px-4 py-2.5">
          {t(($) => $.rate_limits.credits)}
          <span className="text-muted-foreground tabular-nums">
            {credits.unlimited
              ? t(($) => $.rate_limits.credits_unlimited)
              : credits.has_credits && credits.balance
                ? t(($) => $.rate_limits.credits_balance, { balance: text.creditBalance(credits.balance) })
                : t(($) => $.rate_limits.credits_none)}
          </span>
        </div>
      )}
    </ObjectSectionCard>
  )
}

function WindowRow({ view }: { view: RateLimitWindowView }) {
  const { windowLabel, verdict, usage, reset } = useRateLimitText()
  const label = windowLabel(view.window)
  const judgement = verdict(view)
  const resetText = reset(view)
  return (
    <div className="grid grid-cols-[minmax(0,7.5rem)_minmax(0,1fr)_minmax(0,9.5rem)] items-start gap-4 px-4 py-3">
      <span className="text-pretty">{label}</span>
      <div className="flex flex-col gap-1.5 pt-1.5">
        <Meter view={view} label={label} />
        {judgement && (
          <span className={cn('text-caption text-pretty', TEXT_TONE[judgement.tone])}>{judgement.text}</span>
        )}
      </div>
      <div className="text-right">
        <div className={cn('tabular-nums', view.tone !== 'normal' && TEXT_TONE[view.tone])}>{usage(view) ?? '—'}</div>
        {resetText && <div className="text-caption text-muted-foreground">{resetText}</div>}
      </div>
    </div>
  )
}
