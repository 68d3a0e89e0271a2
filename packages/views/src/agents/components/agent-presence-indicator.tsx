/*
 * Shows an agent's presence either as a single dot or as a dot with text. Both forms take their
 * colours from the shared display tables and their labels from the translations. The long form
 * passes the detail on to a second component, which adds the workload and its numbers.
 */
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { availabilityConfig, workloadConfig } from './presence-display.ts'

interface AgentPresenceIndicatorProps {
  /** Undefined while the agent's state is loading. */
  detail: AgentPresenceDetail | undefined
  /** Shows only the dot, without a text. */
  compact?: boolean
  /**
   * Leaves out the numbers beside the workload. The compact form has none, so it ignores this.
   */
  hideCounts?: boolean
}

/** Shows an agent's availability and workload. The dot's colour only depends on the availability. */
export function AgentPresenceIndicator({ detail, compact = false, hideCounts = false }: AgentPresenceIndicatorProps) {
  const { t } = useT('agents')
  // The placeholder has about the shape of what replaces it, a dot or a line of text, which limits
  // the shift when the detail arrives.
  if (!detail) return <Skeleton className={compact ? 'size-1.5 rounded-full' : 'h-3 w-24'} />
  const { availability, workload } = detail
  const { dotClass, textClass } = availabilityConfig[availability]
  const availabilityLabel = t(($) => $.availability[availability])
  const workloadLabel = t(($) => $.workload[workload])
  const dot = cn('size-1.5 flex-none rounded-full', dotClass)
  if (compact) {
    // The dot has no visible text, so the title carries both states. An online agent with queued
    // runs gets both labels joined by a dot, while an idle one gets the availability alone.
    const title = workload === 'idle' ? availabilityLabel : `${availabilityLabel} · ${workloadLabel}`
    return <span role="img" aria-label={title} title={title} className={cn('inline-block', dot)} />
  }
  // An archived agent shows its availability only; separator and workload are left out together.
  return (
    <span className="inline-flex min-w-0 flex-wrap items-center gap-x-1.5 whitespace-nowrap">
      <span className={dot} />
      <span className={textClass}>{availabilityLabel}</span>
      {availability !== 'archived' && (
        <>
          <span aria-hidden className="text-faint-foreground">
            ·
          </span>
          <Workload detail={detail} label={workloadLabel} hideCounts={hideCounts} />
        </>
      )}
    </span>
  )
}

interface WorkloadProps {
  detail: AgentPresenceDetail
  label: string
  hideCounts: boolean
}

function Workload({ detail, label, hideCounts }: WorkloadProps) {
  const { t } = useT('agents')
  const { availability, workload, runningCount, queuedCount, capacity } = detail
  // Queued runs are normal while the runtime is online. If it is offline, they are highlighted, because somebody must
  // start it.
  const isCalm = workload === 'queued' && availability === 'online'
  // The numbers depend on the workload. With 2 running, a capacity of 3 and 1 queued, 'working'
  // shows "2 / 3" and a badge for the 1 queued run. 'queued' shows the bare queue length, and
  // 'idle' shows no number.
  return (
    <>
      <span className={isCalm ? 'text-muted-foreground' : workloadConfig[workload].textClass}>{label}</span>
      {!hideCounts && workload === 'working' && (
        <>
          <span className="font-mono tabular-nums">
            {runningCount} / {capacity}
          </span>
          {queuedCount > 0 && (
            <Badge variant="secondary" className="h-[18px] px-1.5 text-micro">
              {t(($) => $.presence.queue_badge, { count: queuedCount })}
            </Badge>
          )}
        </>
      )}
      {!hideCounts && workload === 'queued' && <span className="font-mono tabular-nums">{queuedCount}</span>}
    </>
  )
}
