/*
 * Shows three key figures and, below them, the trend, the mix and the ranking of failures, or an
 * empty state if nothing has failed. `ErrorsTab` works out the key figures and passes its other
 * props on to the three cards, which pick what they need. The choice between days and weeks and
 * the one between classes and reasons are state of their cards, so both are reset when `failed`
 * drops to 0 and the cards are unmounted.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type {
  AgentFailureRow,
  FailureClassRow,
  FailureCounts,
  FailureReasonRow,
  SquadFailureRow,
} from '@quorvel/core/usage/run-failures.ts'
import type { DayShell, WeekShell } from '@quorvel/core/usage/usage-periods.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CappedNumberFlow } from '@quorvel/ui/components/number-flows.tsx'
import { ChartColumn } from 'lucide-react'
import { useState } from 'react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { KpiCard } from '../../runtimes/components/kpi-card.tsx'
import { FAILURE_CLASS_COLOR, formatRate, useFailureClassLabel } from '../charts/chart-config.ts'
import { DimSegmented, useDimension, type Dimension } from '../charts/dim-segmented.tsx'
import { DailyErrorsChart, WeeklyErrorsChart } from '../charts/usage-charts.tsx'
import { DashboardCard } from './dashboard-card.tsx'
import { KpiRow, PlainFigure } from './kpi-row.tsx'
import { OffendersCard, type OffendersCardProps } from './offenders-card.tsx'

/**
 * Both series are passed in, so switching between them needs no new data.
 */
interface ErrorSeries {
  allowedDims: readonly Dimension[]
  dailyErrors: readonly (DayShell & FailureCounts)[]
  weeklyErrors: readonly (WeekShell & FailureCounts)[]
}

/**
 * Two breakdowns of the failures, of which the card shows one at a time.
 */
interface FailureMix {
  classRows: readonly FailureClassRow[]
  reasonRows: readonly FailureReasonRow[]
}

export interface ErrorsTabProps extends ErrorSeries, FailureMix, OffendersCardProps {
  days: number
  totals: { failed: number; total: number }
  agentRows: readonly AgentFailureRow[]
  squadRows?: readonly SquadFailureRow[]
  locales?: Intl.LocalesArgument
}

/** Shows how often runs have failed, why, and whose. */
export function ErrorsTab({ days, totals, locales, ...cards }: ErrorsTabProps) {
  const { t } = useT('usage')
  const { failed, total } = totals
  // Read without being taken out of `cards`, because `OffendersCard` needs both as well.
  const { agents, agentRows } = cards
  const rate = formatRate(failed, total)
  // Takes the first row, so `agentRows` has to start with the agent that is to be named. It is
  // undefined for an empty list, and the hint is then left out.
  const [worst] = agentRows
  // An agent that isn't in `agents` gets the general label instead of its id.
  const worstName = agents.find(({ id }) => id === worst?.agentId)?.name ?? t(($) => $.errors.other_agents)
  // Infinity as the maximum means that no count is above it.
  const count = (value: number) => <CappedNumberFlow value={value} max={Infinity} locales={locales} />
  return (
    <>
      <KpiRow>
        <KpiCard
          label={t(($) => $.errors.kpi_failed_label, { days })}
          value={count(failed)}
          hint={t(($) => $.errors.kpi_failed_hint, { total })}
        />
        <KpiCard
          label={t(($) => $.errors.kpi_rate_label, { days })}
          value={<PlainFigure>{rate}</PlainFigure>}
          hint={t(($) => $.errors.summary, { failed, total, rate })}
        />
        <KpiCard
          label={t(($) => $.errors.kpi_agents_label, { days })}
          value={count(agentRows.length)}
          hint={worst && t(($) => $.errors.kpi_agents_hint, { name: worstName, count: worst.failed })}
        />
      </KpiRow>
      {failed === 0 ? (
        <CollectionPageState icon={ChartColumn} title={t(($) => $.errors.no_data)} />
      ) : (
        <>
          <ErrorTrendCard {...cards} />
          <FailureMixCard failed={failed} {...cards} />
          <OffendersCard {...cards} />
        </>
      )}
    </>
  )
}

function ErrorTrendCard({ allowedDims, dailyErrors, weeklyErrors }: ErrorSeries) {
  const { t } = useT('usage')
  // If the period becomes too short for weeks, this returns `daily` even though `weekly` was
  // chosen, so chart, title and switch stay in step.
  const [dimension, setDimension] = useDimension(allowedDims)
  // The dimension is also a key of the translations, so a new one needs its own `title_errors`.
  return (
    <DashboardCard
      title={t(($) => $[dimension].title_errors)}
      controls={<DimSegmented allowed={allowedDims} value={dimension} onChange={setDimension} />}
    >
      {dimension === 'daily' ? <DailyErrorsChart data={dailyErrors} /> : <WeeklyErrorsChart data={weeklyErrors} />}
    </DashboardCard>
  )
}

function FailureMixCard({ failed, classRows, reasonRows }: FailureMix & { failed: number }) {
  const { t } = useT('usage')
  // Starts with the classes. The button names the view it leads to, not the current one.
  const [showsReasons, setShowsReasons] = useState(false)
  return (
    <DashboardCard
      title={t(($) => $.errors.mix_title, { failed })}
      controls={
        <Button variant="ghost" size="xs" onClick={() => setShowsReasons(!showsReasons)}>
          {showsReasons ? t(($) => $.errors.hide_reasons) : t(($) => $.errors.show_reasons)}
        </Button>
      }
    >
      {showsReasons ? <ReasonList rows={reasonRows} /> : <ClassComposition rows={classRows} />}
    </DashboardCard>
  )
}

/**
 * `flex-none` keeps the square at its size when a long reason needs the space.
 */
const Swatch = ({ failureClass }: Pick<FailureClassRow, 'failureClass'>) => (
  <span aria-hidden className="size-2 flex-none rounded-xs" style={{ background: FAILURE_CLASS_COLOR[failureClass] }} />
)

function ClassComposition({ rows }: { rows: readonly FailureClassRow[] }) {
  const { t } = useT('usage')
  const labelOf = useFailureClassLabel()
  // The widths are shares of this sum rather than of the `failed` total, so that the segments fill
  // the bar. Counts of 3 and 1 give 75% and 25%.
  const total = rows.reduce((sum, { count }) => sum + count, 0)
  // Without this, the widths would be divided by zero and become `NaN%`.
  if (total === 0) return null
  // The bar is hidden from screen readers, because the list below gives the same counts as text.
  // Both go through `rows` in the same order, so the labels follow the segments.
  return (
    <>
      <div aria-hidden className="flex h-3 gap-px overflow-hidden rounded-xs">
        {rows.map(({ failureClass, count }) => (
          <span
            key={failureClass}
            style={{ width: `${(count / total) * 100}%`, background: FAILURE_CLASS_COLOR[failureClass] }}
          />
        ))}
      </div>
      <ul aria-label={t(($) => $.errors.mix_label)} className="flex flex-wrap gap-x-5 gap-y-1.5">
        {rows.map(({ failureClass, count }) => (
          <li key={failureClass} className="flex items-center gap-2">
            <Swatch failureClass={failureClass} />
            {labelOf(failureClass)}
            <span className="text-muted-foreground tabular-nums">{count}</span>
          </li>
        ))}
      </ul>
    </>
  )
}

function ReasonList({ rows }: { rows: readonly FailureReasonRow[] }) {
  const { t } = useT('usage')
  // The number of columns depends on the width of this container, not on that of the window.
  // `reason` is the key of the items, so it must be unique within `rows`.
  return (
    <div className="@container">
      <ul aria-label={t(($) => $.errors.codes_label)} className="grid gap-x-8 gap-y-1.5 @2xl:grid-cols-2">
        {rows.map(({ reason, failureClass, count }) => (
          <li key={reason} className="flex min-w-0 items-center gap-2">
            <Swatch failureClass={failureClass} />
            <code className="min-w-0 flex-1 font-mono text-caption wrap-anywhere">{reason}</code>
            <span className="text-muted-foreground tabular-nums">{count}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
