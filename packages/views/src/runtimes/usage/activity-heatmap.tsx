import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useCustomPricingStore } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import {
  buildActivityCells,
  HEATMAP_WEEKS,
  summarizeActivity,
  type ActivityCell,
  type ActivityInsights,
  type ActivityLevel,
} from '@quorvel/core/usage/activity-calendar.ts'
import type { UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import { useMemo } from 'react'
import { formatUsd } from '../../usage/format-usage.ts'

const CELL = 15
const STEP = CELL + 3
const WEEKDAY_BAND = 28
const MONTH_BAND = 14
const WIDTH = WEEKDAY_BAND + HEATMAP_WEEKS * STEP
const HEIGHT = MONTH_BAND + 7 * STEP
/** Only Monday, Wednesday and Friday have labels. */
const LABELED_WEEKDAY_INDICES = [0, 2, 4]

const LEVELS: readonly ActivityLevel[] = [0, 1, 2, 3, 4]
/** Mixes the text colour into the background. Uses no accent colour, because the data is only historical. */
const getHeatmapColor = (level: ActivityLevel) =>
  `color-mix(in oklab, var(--foreground) ${[0, 18, 38, 62, 88][level]}%, var(--muted))`

/** Returns the localized names of the weekdays, starting on Monday. 5 January 1970 was a Monday. */
const weekdaysIn = (locale: string) => {
  const format = new Intl.DateTimeFormat(locale, { weekday: 'short', timeZone: 'UTC' })
  return Array.from({ length: 7 }, (_, day) => format.format(Date.UTC(1970, 0, 5 + day)))
}

function monthsOver(cells: readonly ActivityCell[], locale: string) {
  const format = new Intl.DateTimeFormat(locale, { month: 'short', timeZone: 'UTC' })
  const mondays = cells.filter(({ dayOfWeek }) => dayOfWeek === 0)
  return mondays
    .filter(({ date }, index) => date.slice(0, 7) !== mondays[index - 1]?.date.slice(0, 7))
    .map(({ date, week }) => ({ week, name: format.format(Date.parse(date)) }))
}

/** A calendar that shows the cost of each day by colour intensity. */
export function ActivityHeatmap({ usage, tz }: { usage: readonly UsageRow[]; tz: string }) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const pricings = useCustomPricingStore((state) => state.pricings)
  const today = todayIso(tz)
  // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- prices and today's date are read inside the sums
  const cells = useMemo(() => buildActivityCells(usage, tz), [usage, tz, today, pricings])
  const insights = useMemo(() => summarizeActivity(cells), [cells])
  const weekdays = useMemo(() => weekdaysIn(locale), [locale])
  const months = useMemo(() => monthsOver(cells, locale), [cells, locale])
  return (
    <div className="flex flex-col gap-3">
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it sideways */}
      <div role="region" tabIndex={0} aria-label={t(($) => $.usage.heatmap_caption)} className="overflow-x-auto">
        <svg width={WIDTH} height={HEIGHT} className="block fill-muted-foreground text-[9px]">
          {months.map(({ week, name }) => (
            <text key={week} x={WEEKDAY_BAND + week * STEP} y={9}>
              {name}
            </text>
          ))}
          {LABELED_WEEKDAY_INDICES.map((day) => (
            <text key={day} x={0} y={MONTH_BAND + day * STEP + 11}>
              {weekdays[day]}
            </text>
          ))}
          {cells.map(({ date, dayOfWeek, week, cost, level }) => (
            <rect
              key={date}
              x={WEEKDAY_BAND + week * STEP}
              y={MONTH_BAND + dayOfWeek * STEP}
              width={CELL}
              height={CELL}
              rx={3}
              style={{ fill: getHeatmapColor(level) }}
            >
              <title>{`${date}: ${cost > 0 ? `$${cost.toFixed(2)}` : t(($) => $.charts.heatmap_no_activity)}`}</title>
            </rect>
          ))}
        </svg>
      </div>
      <div className="flex items-center gap-1 text-caption text-muted-foreground">
        <span className="mr-1">{t(($) => $.charts.heatmap_less)}</span>
        {LEVELS.map((level) => (
          <span key={level} className="size-2.5 rounded-[2px]" style={{ background: getHeatmapColor(level) }} />
        ))}
        <span className="ml-1">{t(($) => $.charts.heatmap_more)}</span>
      </div>
      <InsightsRow insights={insights} weekdays={weekdays} />
    </div>
  )
}

function InsightsRow({ insights, weekdays }: { insights: ActivityInsights; weekdays: readonly string[] }) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const { busiestDay, mostActive, quietest, totalCost, windowDays } = insights
  const dateOf = (iso: string) =>
    new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeZone: 'UTC' }).format(Date.parse(iso))
  const averageOf = (dollars: number) => t(($) => $.charts.heatmap_average, { value: formatUsd(dollars) })
  return (
    <dl className="grid grid-cols-2 gap-3 border-t pt-3">
      <Insight
        label={t(($) => $.charts.heatmap_busiest_day)}
        value={busiestDay && dateOf(busiestDay.date)}
        detail={busiestDay && formatUsd(busiestDay.cost)}
      />
      <Insight
        label={t(($) => $.charts.heatmap_most_active_weekday)}
        value={mostActive && weekdays[mostActive.dayOfWeek]}
        detail={mostActive && averageOf(mostActive.average)}
      />
      <Insight
        label={t(($) => $.charts.heatmap_quietest_weekday)}
        value={quietest && weekdays[quietest.dayOfWeek]}
        detail={quietest && averageOf(quietest.average)}
      />
      <Insight label={t(($) => $.charts.heatmap_window_total, { count: windowDays })} value={formatUsd(totalCost)} />
    </dl>
  )
}

interface InsightProps {
  label: string
  value: string | undefined
  detail?: string | undefined
}

const Insight = ({ label, value = '—', detail }: InsightProps) => (
  <div>
    <dt className="text-caption text-muted-foreground">{label}</dt>
    <dd>
      {value} {detail && <span className="text-muted-foreground">{detail}</span>}
    </dd>
  </div>
)
