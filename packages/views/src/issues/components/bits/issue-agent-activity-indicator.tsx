import { subscribeToPresenceTick } from '@quorvel/core/agents/presence-tick.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Spinner } from '@quorvel/ui/components/ui/spinner.tsx'
import { AlarmClock } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import type { IssueActivity } from './issue-activity.ts'
import type { PageFacts } from './page-facts.ts'

interface IssueAgentActivityIndicatorProps {
  activity: IssueActivity | undefined
  page: Pick<PageFacts, 't' | 'locale'>
  /** The star alone, as rows have it before their titles. */
  compact?: boolean
}

/** Agents at work on an issue and for how long, or waiting for their turn. Nothing where no agent has to do with it. */
// placeholder: the card with every run and every wakeup for whoever points at it, and what the next wakeup waits for
export function IssueAgentActivityIndicator({ activity, page, compact = false }: IssueAgentActivityIndicatorProps) {
  if (!activity) return null
  const { t, locale } = page
  const { running, queued, wakeups } = activity
  if (running.length + queued.length === 0) {
    const label = t(($) => $.wakeups.upcoming, { count: wakeups })
    return (
      <span role="img" aria-label={label} title={label} className={cn(look, 'text-muted-foreground')}>
        <AlarmClock size={14} aria-hidden />
        {!compact && wakeups > 1 && wakeups}
      </span>
    )
  }
  const isRunning = running.length > 0
  const label = isRunning ? t(($) => $.agent_activity.status_running) : t(($) => $.agent_activity.status_queued)
  if (compact) return <Spinner label={label} waiting={!isRunning} />
  return (
    <span className={cn(look, isRunning ? 'text-brand' : 'text-muted-foreground')}>
      <Spinner label={isRunning ? label : undefined} waiting={!isRunning} className="size-3.5" />
      {isRunning ? <Elapsed since={earliestStart(running)} locale={locale} /> : label}
    </span>
  )
}

const look = 'inline-flex flex-none items-center gap-1 text-caption tabular-nums'

const earliestStart = (running: IssueActivity['running']) =>
  Math.min(
    ...running.map(({ started_at, dispatched_at, created_at }) =>
      Date.parse(started_at ?? dispatched_at ?? created_at),
    ),
  )

/** In whole minutes, and from an hour on in hours. The first minute counts as one. */
export function elapsedText(minutes: number, locale: string): string {
  const [value, unit] = minutes < 60 ? [Math.max(1, minutes), 'minute'] : [Math.floor(minutes / 60), 'hour']
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short' }).format(value)
}

function Elapsed({ since, locale }: { since: number; locale: string }) {
  const minutes = useSyncExternalStore(subscribeToPresenceTick, () => Math.floor((Date.now() - since) / 60_000))
  return Number.isNaN(minutes) ? null : elapsedText(minutes, locale)
}
