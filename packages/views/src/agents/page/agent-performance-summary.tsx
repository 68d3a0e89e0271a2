import { summarizeActivityWindow } from '@quorvel/core/agents/activity.ts'
import { formatDurationMs } from '@quorvel/core/agents/format-duration-ms.ts'
import { useWorkspaceActivityMap } from '@quorvel/core/agents/use-workspace-activity.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import type { ReactNode } from 'react'
import { Sparkline } from './sparkline.tsx'

/** Shows the number and results of an agent's runs in the last 30 days. */
export function AgentPerformanceSummary({ agent }: { agent: Agent }) {
  const { t } = useT('agents')
  const activity = useWorkspaceActivityMap(useWorkspaceId()).byAgent.get(agent.id)
  const summary = summarizeActivityWindow(activity, 30)
  const { totalRuns, totalFailed, totalCancelled, successRate, buckets } = summary
  if (totalRuns === 0)
    return <p className="py-1 text-caption text-muted-foreground">{t(($) => $.tab_body.activity.empty_30d)}</p>
  return (
    <div className="flex flex-col gap-3 py-1">
      <div className="grid grid-cols-2 gap-3">
        <Metric value={totalRuns} label={t(($) => $.tab_body.activity.runs, { count: totalRuns })} />
        <Metric value={<SuccessRate rate={successRate} />} label={t(($) => $.tab_body.activity.success_label)} />
        <Metric
          value={formatDurationMs(activity?.avgDurationMs ?? 0)}
          label={t(($) => $.tab_body.activity.avg_duration_label)}
        />
        <Metric value={totalFailed} label={t(($) => $.tab_body.activity.failed_label)} destructive={totalFailed > 0} />
      </div>
      {totalCancelled > 0 && (
        <p className="text-caption text-muted-foreground">
          {t(($) => $.tab_body.activity.cancelled_count, { count: totalCancelled })}
        </p>
      )}
      <Sparkline buckets={buckets} width={250} height={36} className="h-9 w-full" />
    </div>
  )
}

interface MetricProps {
  value: ReactNode
  label: string
  destructive?: boolean
}

const Metric = ({ value, label, destructive = false }: MetricProps) => (
  <div className="min-w-0">
    <p className={cn('text-title tabular-nums', destructive && 'text-destructive')}>{value}</p>
    <p className="truncate text-caption text-muted-foreground">{label}</p>
  </div>
)

interface SuccessRateProps {
  /** The percentage of successful runs, rounded. Null if no run has completed or failed. */
  rate: number | null
  /** Adds a text that explains the number. */
  labelled?: boolean
}

export function SuccessRate({ rate, labelled = false }: SuccessRateProps) {
  const { t } = useT('agents')
  const hint =
    rate === null ? t(($) => $.tab_body.activity.success_unavailable) : t(($) => $.tab_body.activity.success_hint)
  const text =
    rate === null ? '—' : labelled ? t(($) => $.tab_body.activity.success_pct, { percent: rate }) : `${rate}%`
  return (
    <TooltipHint label={<span className="block max-w-60 text-pretty">{hint}</span>}>
      <button type="button" className="cursor-default rounded-xs text-left">
        {text}
      </button>
    </TooltipHint>
  )
}
