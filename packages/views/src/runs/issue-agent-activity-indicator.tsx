import { subscribeToPresenceTick } from '@quorvel/core/agents/presence-tick.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { AlarmClock } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import type { IssueActivity } from './issue-activity.ts'
import type { PageFacts } from '../issues/surface/facts/page-facts.ts'

interface IssueAgentActivityIndicatorProps {
  activity: IssueActivity | undefined
  page: Pick<PageFacts, 't' | 'locale' | 'getActorName'>
  /** One glyph, as rows have it before their titles. */
  compact?: boolean
}

/** Agents at work on an issue and for how long, or those that wait for their turn. Nothing where no agent has to do with it. */
// placeholder: the card with every run and every wakeup for whoever points at it, and what the next wakeup waits for
export function IssueAgentActivityIndicator({ activity, page, compact = false }: IssueAgentActivityIndicatorProps) {
  if (!activity) return null
  const { running, queued, wakeups } = activity
  const runs = running.length > 0 ? running : queued
  if (runs.length === 0) return <Wakeups count={wakeups} page={page} compact={compact} />

  const isRunning = running.length > 0
  const { t, locale, getActorName } = page
  const label = isRunning ? t(($) => $.agent_activity.status_running) : t(($) => $.agent_activity.status_queued)
  const names = [...new Set(runs.map(({ agent_id }) => getActorName('agent', agent_id)))]
  return (
    <DeferredTooltip
      content={<Names names={names} locale={locale} />}
      trigger={
        <span className={cn(look, isRunning ? 'text-brand' : 'text-muted-foreground')}>
          <Spinner label={compact || isRunning ? label : undefined} waiting={!isRunning} className="size-3.5" />
          {!compact && (isRunning ? <Elapsed runs={running} locale={locale} /> : label)}
          {!compact && runs.some(({ wakeup_id }) => wakeup_id) && (
            <AlarmClock size={12} role="img" aria-label={t(($) => $.wakeups.triggered_by_wakeup)} />
          )}
          {!compact && wakeups > 0 && <Wakeups count={wakeups} page={page} />}
        </span>
      }
    />
  )
}

const Names = ({ names, locale }: { names: string[]; locale: string }) => new Intl.ListFormat(locale).format(names)

const look = 'inline-flex flex-none items-center gap-1 text-caption tabular-nums'

/** Rules that will wake an agent for the issue. */
function Wakeups({
  count,
  page: { t },
  compact = false,
}: {
  count: number
  page: Pick<PageFacts, 't'>
  compact?: boolean
}) {
  const label = t(($) => $.wakeups.upcoming, { count })
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <span role="img" aria-label={label} className={cn(look, 'text-muted-foreground')}>
          <AlarmClock size={14} aria-hidden />
          {!compact && count}
        </span>
      }
    />
  )
}

const startOf = ({ started_at, dispatched_at, created_at }: AgentTask) =>
  Date.parse(started_at ?? dispatched_at ?? created_at)

function Elapsed({ runs, locale }: { runs: readonly AgentTask[]; locale: string }) {
  const since = Math.min(...runs.map(startOf))
  const minutes = useSyncExternalStore(subscribeToPresenceTick, () => Math.floor((Date.now() - since) / 60_000))
  return elapsedText(minutes, locale)
}

/** In whole minutes, and from an hour on in hours. The first minute counts as one. */
function elapsedText(minutes: number, locale: string): string {
  // The server's record has no readable time.
  if (Number.isNaN(minutes)) return ''
  const [value, unit] = minutes < 60 ? [Math.max(1, minutes), 'minute'] : [Math.floor(minutes / 60), 'hour']
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short' }).format(value)
}
