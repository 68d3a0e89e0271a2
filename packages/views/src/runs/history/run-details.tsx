/*
 * Shows what is behind a single run once its row is opened: the cost split into parts on one side,
 * and facts such as status, models and branch on the other. Both halves read from the same run and
 * hold no state. The cost side needs usage as well as a breakdown and otherwise shows a short
 * text, while the facts leave out each entry that has no value.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { cacheHitRate, formatTokens, formatUsd, hasTokenFigure, usePercent } from '../../usage/format-usage.ts'
import { Fact } from '../fact.tsx'
import { useFormatSpend, useStatusLabel } from '../run-labels.ts'
import { COST_PARTS, shareStyle, sumOf, useCostPartLabel } from './chart-colours.ts'
import { Swatch } from './cost-split.tsx'
import type { TimelineRun } from './issue-run-timeline.ts'
import { useRunTimeFormats } from './use-run-time-formats.ts'

interface RunDetailsProps {
  /** The id of the element, to which the row's button refers with `aria-controls`. */
  id: string
  run: TimelineRun
  /** Who cancelled the run, and why it failed or was cancelled. Comes from `useStatusReason`. */
  reason: string | undefined
}

export const RunDetails = ({ id, run, reason }: RunDetailsProps) => (
  <div id={id} className="grid gap-x-10 gap-y-4 px-3 pt-1 pb-4 text-caption md:grid-cols-2">
    <CostParts run={run} />
    <Facts run={run} reason={reason} />
  </div>
)

/**
 * Tokens and cost of a part are looked up with the same key, in the usage and in the breakdown, so
 * both must have an entry for each of the cost parts.
 */
function CostParts({ run: { usage, breakdown } }: { run: TimelineRun }) {
  const { t } = useT('issues')
  const percent = usePercent()
  const partLabel = useCostPartLabel()
  const formatSpend = useFormatSpend()
  if (!usage || !breakdown) return <p className="text-muted-foreground">{t(($) => $.runs_timeline.no_usage)}</p>
  // The bar is scaled to the sum of the parts, so its slices fill it. The percentages in the table
  // divide by the cost of the usage instead.
  const total = sumOf(COST_PARTS.map(({ key }) => breakdown[key]))
  // Parts that cost nothing are left out of the bar, as the minimum width would still draw them,
  // but they keep their row in the table. A part of $0.30 in a run of $1.20 has a share of 0.25;
  // with a cost of zero the share stays blank to avoid a division by zero. In the last row the
  // spend spans two columns, which completes the four of the grid.
  return (
    <section className="flex flex-col gap-2">
      <h4 className="font-medium text-faint-foreground">{t(($) => $.runs_timeline.detail_breakdown)}</h4>
      {total > 0 && (
        <div aria-hidden className="flex h-1.5 gap-px overflow-hidden rounded-xs">
          {COST_PARTS.filter(({ key }) => breakdown[key] > 0).map(({ key, swatch }) => (
            <span key={key} style={shareStyle(breakdown[key], total)} className={cn('min-w-px', swatch)} />
          ))}
        </div>
      )}
      <div className="grid grid-cols-[minmax(0,1fr)_auto_auto_auto] gap-x-4 gap-y-1 text-right tabular-nums">
        {COST_PARTS.map(({ key, swatch }) => (
          <RunDetailPart
            key={key}
            swatch={swatch}
            label={partLabel(key)}
            tokens={formatTokens(usage[key])}
            cost={formatUsd(breakdown[key])}
            share={usage.cost > 0 ? percent(breakdown[key] / usage.cost) : ''}
          />
        ))}
        <span className="text-left font-medium">{t(($) => $.runs_timeline.detail_total)}</span>
        <span className="font-medium">{hasTokenFigure(usage) ? formatTokens(usage.tokens) : '—'}</span>
        <span className="col-span-2 text-left font-medium">{formatSpend(usage)}</span>
      </div>
    </section>
  )
}

interface RunDetailPartProps {
  swatch: string
  label: string
  tokens: string
  cost: string
  share: string
}

/**
 * Returns a fragment because its four cells are direct children of the parent's grid. A wrapping
 * element would take up a single cell and break the alignment.
 */
const RunDetailPart = ({ swatch, label, tokens, cost, share }: RunDetailPartProps) => (
  <>
    <span className="flex items-center gap-1.5 text-left text-muted-foreground">
      <Swatch className={swatch} />
      {label}
    </span>
    <span>{tokens}</span>
    <span>{cost}</span>
    <span className="min-w-8 text-faint-foreground">{share}</span>
  </>
)

function Facts({ run, reason }: Omit<RunDetailsProps, 'id'>) {
  const { t } = useT('issues')
  const { task, usage, active, startMs, endMs } = run
  const percent = usePercent()
  const { time } = useRunTimeFormats()
  const status = useStatusLabel(task.status)
  // Undefined means that there is no rate to show. A rate of 0 is a real value and is still
  // displayed, hence the explicit comparison below.
  const hitRate = usage && cacheHitRate(usage)
  // Status and reason are joined only if present, so a run without a reason shows the bare status.
  // An active run shows its start alone, because it has not ended yet.
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] content-start gap-x-4 gap-y-1">
      <Fact label={t(($) => $.runs_timeline.detail_status)}>
        <span className={cn(task.status === 'failed' && 'text-destructive', active && 'text-info')}>
          {[status, reason].filter(Boolean).join(' · ')}
        </span>
      </Fact>
      {usage && usage.models.length > 0 && (
        <Fact label={t(($) => $.runs_timeline.detail_model)}>{usage.models.join(', ')}</Fact>
      )}
      {usage && hitRate !== undefined && (
        <Fact label={t(($) => $.runs_timeline.detail_cache)}>
          {t(($) => $.runs_timeline.cache_hit_value, {
            percent: percent(hitRate),
            amount: formatUsd(usage.cacheSavings),
          })}
        </Fact>
      )}
      <Fact label={t(($) => $.runs_timeline.detail_time)}>
        {active ? time(startMs) : `${time(startMs)}–${time(endMs)}`}
      </Fact>
      {task.branch_name && (
        <Fact label={t(($) => $.runs_timeline.detail_branch)}>
          <TruncatedTooltip content={task.branch_name} focusable>
            <span className="block truncate font-mono">{task.branch_name}</span>
          </TruncatedTooltip>
        </Fact>
      )}
    </dl>
  )
}
