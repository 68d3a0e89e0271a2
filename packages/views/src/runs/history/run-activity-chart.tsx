/*
 * Draws the runs of an issue as bars of equal slots, with a choice of cost, tokens or time as
 * their height. The chosen metric determines the scale, and the scale's top tick is the height
 * that the bars, grid lines and axis labels are measured against. Colours come from one legend, so
 * a bar and its entry match. The plot finds the run under the pointer by position alone, dims the
 * other bars and shows a card next to it.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { memo, useMemo, useRef, useState, type PointerEvent, type ReactNode } from 'react'
import { formatTokens, formatUsd } from '../../usage/format-usage.ts'
import {
  COST_PARTS,
  OTHERS_KEY,
  OTHERS_SWATCH,
  shareStyle,
  sumOf,
  swatchFor,
  useCostPartLabel,
} from './chart-colours.ts'
import { ChartHeader, formatTick, HOVER_CARD_ROOM_PX, percent } from './chart-frame.tsx'
import { niceTicks } from './chart-scales.ts'
import { startOfDay, type IssueRunTimeline, type TimelineRun } from './issue-run-timeline.ts'
import { RunHoverCard } from './run-hover-card.tsx'
import { useRunTimeFormats, useStartOfToday } from './use-run-time-formats.ts'

/**
 * In pixels. The plot and the column of axis labels both have this height, which keeps each label
 * level with its grid line.
 */
const PLOT_HEIGHT = 132
/**
 * Height in pixels of the placeholder for a run whose value is zero or unknown.
 */
const STUB_HEIGHT = 6
/** Minimum distance between labels, as a fraction of the width. */
const MIN_DAY_LABEL_GAP = 0.09

const [MINUTE_MS, HOUR_MS] = [60_000, 3_600_000]

type Metric = 'cost' | 'tokens' | 'time'

/**
 * Missing figures become 0, and the bar is then drawn as a stub. This applies to the time of an
 * active run, whose duration is undefined until it ends.
 */
const valueOf = ({ usage, durationMs }: TimelineRun, metric: Metric): number =>
  (metric === 'cost' ? usage?.cost : metric === 'tokens' ? usage?.tokens : durationMs) ?? 0

/** Ticks of the scale with their labels. */
function scaleOf(metric: Metric, max: number): { value: number; label: string }[] {
  if (metric !== 'time')
    return niceTicks(max).map((value) => ({
      value,
      label: metric === 'cost' ? formatTick(value) : formatTokens(value),
    }))
  // The ticks are found in minutes or hours and then converted back to milliseconds, because round
  // numbers of milliseconds aren't round times. If the longest run took 1.23 hours, the ticks are
  // 0.5h, 1h and 1.5h, with values of 1,800,000, 3,600,000 and 5,400,000. Rounding to three digits
  // removes floating-point noise from the label, and `Number` drops trailing zeros.
  const [unit, sign] = max < HOUR_MS ? [MINUTE_MS, 'm'] : [HOUR_MS, 'h']
  return niceTicks(max / unit).map((tick) => ({ value: tick * unit, label: `${Number(tick.toPrecision(3))}${sign}` }))
}

interface RunActivityChartProps {
  timeline: IssueRunTimeline
  viewSwitch: ReactNode
}

/** One bar per run in order of start. There is no time axis, so long pauses take no space. */
export function RunActivityChart({ timeline, viewSwitch }: RunActivityChartProps) {
  const { t } = useT('issues')
  const [metric, setMetric] = useState<Metric>('cost')
  // Holds both legends. Bars are split by token type for tokens, and have the colour of their
  // agent for cost and time.
  const legend = useLegend(timeline)
  return (
    <div className="flex flex-col gap-3">
      <ChartHeader legend={metric === 'tokens' ? legend.parts : legend.agents}>
        {viewSwitch}
        <Segmented
          label={t(($) => $.runs_timeline.metric_label)}
          value={metric}
          onChange={setMetric}
          options={[
            { value: 'cost', label: t(($) => $.runs_timeline.metric_cost) },
            { value: 'tokens', label: t(($) => $.runs_timeline.metric_tokens) },
            { value: 'time', label: t(($) => $.runs_timeline.metric_time) },
          ]}
        />
        <span className="text-caption text-faint-foreground">
          {t(($) => $.runs_timeline.unit_run)} ·{' '}
          {metric === 'tokens' ? t(($) => $.runs_timeline.stack_type) : t(($) => $.runs_timeline.stack_agent)}
        </span>
      </ChartHeader>
      <Plot timeline={timeline} metric={metric} swatchOf={legend.swatchOf} />
    </div>
  )
}

/**
 * Assigns colours by position in the list of agents, the most expensive first. An agent's colour
 * can therefore change when the costs do.
 */
function useLegend({ costByAgent, lanes }: IssueRunTimeline) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const partLabel = useCostPartLabel()
  // Agents with a cost first, then those without usage.
  const agentIds = [...new Set([...costByAgent.map(({ key }) => key), ...lanes.map(({ agentId }) => agentId)])]
  const square = (swatch: string) => `size-2 ${swatch}`
  // Agents beyond the available colours are left out here and share one entry below. The index in
  // `own` equals that in `agentIds` only because the agents left out are the last ones, so
  // `swatchFor` must keep giving the shared colour to the tail.
  const own = agentIds.filter((_id, index) => swatchFor(index) !== OTHERS_SWATCH)
  const agents = own.map((id, index) => ({
    key: id,
    name: getActorName('agent', id),
    swatch: square(swatchFor(index)),
  }))
  if (own.length < agentIds.length)
    agents.push({ key: OTHERS_KEY, name: t(($) => $.runs_timeline.others), swatch: square(OTHERS_SWATCH) })
  return {
    agents,
    parts: COST_PARTS.map(({ key, swatch }) => ({ key, name: partLabel(key), swatch: square(swatch) })),
    // Looks up the position in the full list, not in `own`, so that agents without a colour of
    // their own get the shared one.
    swatchOf: (agentId: string) => {
      const index = agentIds.indexOf(agentId)
      return index === -1 ? OTHERS_SWATCH : swatchFor(index)
    },
  }
}

interface DayMark {
  /**
   * The position of the day's first run among the runs, not the number of the day.
   */
  index: number
  /** Undefined if it would overlap the previous label. */
  label: string | undefined
}

/**
 * Finds the runs at which a new day begins. It compares only neighbours, so the runs must be
 * ordered by start, or a day would be marked more than once.
 */
function useDayMarks(runs: readonly TimelineRun[]): DayMark[] {
  const { t } = useT('issues')
  const { date } = useRunTimeFormats()
  const today = useStartOfToday()
  return useMemo(() => {
    const marks: DayMark[] = []
    // NaN equals no day, so the first run always gets a mark, and -Infinity always leaves room for
    // its label.
    let [lastDay, lastLabelled] = [NaN, -Infinity]
    for (const [index, { startMs }] of runs.entries()) {
      const day = startOfDay(startMs)
      if (day === lastDay) continue
      lastDay = day
      // The distance is measured from the last label that is shown, not from the last mark. With
      // 100 runs and a label at 0, a day that begins at run 8 gets none (0.08), and one at run 12
      // does (0.12). A mark without a label still gets its vertical line.
      const hasRoom = (index - lastLabelled) / runs.length >= MIN_DAY_LABEL_GAP
      if (hasRoom) lastLabelled = index
      const label = day === today ? t(($) => $.runs_timeline.day_today) : date(day)
      marks.push({ index, label: hasRoom ? label : undefined })
    }
    return marks
  }, [runs, today, t, date])
}

interface PlotProps {
  timeline: IssueRunTimeline
  metric: Metric
  swatchOf: (agentId: string) => string
}

/**
 * Needs at least one run, because the width of a slot is one divided by their number. `RunHistory`
 * ensures this by showing a text instead when there are none.
 */
function Plot({ timeline: { runs, totalCost }, metric, swatchOf }: PlotProps) {
  const { t } = useT('issues')
  const marks = useDayMarks(runs)
  const plot = useRef<HTMLDivElement>(null)
  // The width in pixels is stored with the index, so that the card can be placed without measuring
  // during rendering.
  const [hover, setHover] = useState<{ index: number; width: number }>()
  const scale = scaleOf(metric, Math.max(0, ...runs.map((run) => valueOf(run, metric))))
  // The top tick is at or above the greatest value, so no bar outgrows the plot. A value of 4.01
  // gives a top tick of 6 and a bar of about 88 of the 132 pixels. Without ticks, 1 keeps the
  // divisions below valid.
  const yMax = scale.at(-1)?.value ?? 1
  const slot = 1 / runs.length
  const follow = ({ clientX }: PointerEvent) => {
    const { left, width } = plot.current!.getBoundingClientRect()
    // A plot without width has no position to calculate, and the division below would not give a
    // usable index.
    if (width === 0) return
    // With 4 runs on 400 pixels, a pointer at 250 gives 2.5 and so index 2. At the right edge the
    // result would be 4, which `clamp` reduces to 3, the last run.
    const index = clamp(Math.floor(((clientX - left) / width) * runs.length), 0, runs.length - 1)
    // Returning the same object lets React skip the update while the pointer moves within one
    // slot.
    setHover((held) => (held?.index === index && held.width === width ? held : { index, width }))
  }
  // Undefined if the runs have become fewer since the pointer last moved. The card is then left
  // out.
  const hovered = hover && runs[hover.index]
  // Screen readers get the label with the number of runs and the total, and the drawing is hidden
  // from them. The first day has no line, since nothing precedes it. Day labels in the last tenth
  // of the width extend to the left, so that they don't run out of the plot.
  return (
    <div
      role="img"
      aria-label={t(($) => $.runs_timeline.chart_aria, { count: runs.length, cost: formatUsd(totalCost) })}
      className="flex gap-2"
    >
      <div
        ref={plot}
        aria-hidden
        onPointerMove={follow}
        onPointerDown={follow}
        onPointerLeave={() => setHover(undefined)}
        className="relative min-w-0 flex-1"
      >
        {marks.slice(1).map(({ index }) => (
          <span key={index} style={{ left: percent(index * slot) }} className="absolute inset-y-0 w-px bg-border" />
        ))}
        <div className="relative" style={{ height: PLOT_HEIGHT }}>
          {scale.map(({ value }) => (
            <span
              key={value}
              style={{ bottom: percent(value / yMax) }}
              className="absolute inset-x-0 h-px bg-border opacity-60"
            />
          ))}
          <div className="absolute inset-0 flex items-end">
            {runs.map((run, index) => (
              <div key={run.task.id} style={{ width: percent(slot) }} className="flex h-full items-end justify-center">
                <RunBar
                  run={run}
                  metric={metric}
                  yMax={yMax}
                  swatch={swatchOf(run.task.agent_id)}
                  isDimmed={hover !== undefined && hover.index !== index}
                />
              </div>
            ))}
          </div>
        </div>
        <div className="flex h-0.5 border-t border-border">
          {runs.map(({ task }) => (
            <div key={task.id} style={{ width: percent(slot) }} className="flex justify-center">
              {(task.status === 'failed' || task.status === 'cancelled') && (
                <span
                  className={cn(barClass, 'h-0.5', task.status === 'failed' ? 'bg-destructive' : 'bg-faint-foreground')}
                />
              )}
            </div>
          ))}
        </div>
        <div className="relative mt-1 h-4 text-caption text-faint-foreground">
          {marks.map(
            ({ index, label }) =>
              label && (
                <span
                  key={index}
                  style={{ left: percent(index * slot) }}
                  className={cn('absolute whitespace-nowrap', index * slot > 0.9 && '-translate-x-full')}
                >
                  {label}
                </span>
              ),
          )}
        </div>
        {hover && hovered && (
          <HoverPlace index={hover.index} slotWidth={hover.width * slot} width={hover.width}>
            <RunHoverCard run={hovered} parts={metric === 'tokens'} />
          </HoverPlace>
        )}
      </div>
      <div
        aria-hidden
        style={{ height: PLOT_HEIGHT }}
        className="relative w-12 flex-none text-caption text-faint-foreground tabular-nums"
      >
        {scale.map(({ value, label }) => (
          <span key={value} style={{ bottom: percent(value / yMax) }} className="absolute left-0 translate-y-1/2">
            {label}
          </span>
        ))}
      </div>
    </div>
  )
}

interface HoverPlaceProps {
  index: number
  /**
   * In pixels, like `width`, and not a fraction as in the plot.
   */
  slotWidth: number
  width: number
  children: ReactNode
}

/** Places the card next to the hovered bar, on the side with enough space. */
function HoverPlace({ index, slotWidth, width, children }: HoverPlaceProps) {
  const right = (index + 1) * slotWidth
  // With 4 runs on 400 pixels, the slot of index 1 reaches from 100 to 200. The card starts at 208
  // if there is room. Otherwise its offset from the right edge is 400 - 100 + 8 = 308, so it ends
  // at 92, 8 pixels before the slot.
  const place = right + HOVER_CARD_ROOM_PX > width ? { right: width - index * slotWidth + 8 } : { left: right + 8 }
  return (
    <div style={place} className="pointer-events-none absolute top-0 z-10">
      {children}
    </div>
  )
}

/**
 * Shared by the bars and the marks for failed or cancelled runs below them, so that both have the
 * same width. With hundreds of runs the minimum keeps a bar visible.
 */
const barClass = 'w-[70%] max-w-10 min-w-px'

interface RunBarProps {
  run: TimelineRun
  metric: Metric
  yMax: number
  /**
   * The class name itself, as strings compare by value and leave the memo effective.
   */
  swatch: string
  isDimmed: boolean
}

/** Memoised, so that only two bars render when the pointer moves to another one. */
const RunBar = memo(function RunBar({ run, metric, yMax, swatch, isDimmed }: RunBarProps) {
  const { task, active, usage } = run
  const value = valueOf(run, metric)
  const shared = cn(barClass, 'transition-opacity motion-reduce:transition-none', isDimmed && 'opacity-35')
  // There is no bar to draw, but the run keeps its slot: an active one pulses, and a finished one
  // gets a dashed outline.
  if (value <= 0)
    return (
      <span
        data-run={task.id}
        style={{ height: STUB_HEIGHT }}
        className={cn(
          shared,
          active
            ? 'animate-pulse rounded-t-[2px] bg-info motion-reduce:animate-none'
            : 'border border-b-0 border-dashed border-faint-foreground',
        )}
      />
    )
  // Parts without tokens are dropped, because even an empty segment would add a gap of one pixel.
  // The column is reversed, so the first part is at the bottom.
  const segments =
    metric === 'tokens' && usage
      ? COST_PARTS.flatMap((part) => (usage[part.key] > 0 ? { swatch: part.swatch, value: usage[part.key] } : []))
      : [{ swatch, value }]
  // Shares are taken of the sum of the segments and not of `value`, so that they relate to what is
  // actually stacked.
  const total = sumOf(segments.map((segment) => segment.value))
  // At least 2 pixels high, so that a cheap run differs from an empty slot: 0.01 on a scale up to
  // 100 would be about 0.01 pixels.
  return (
    <span
      data-run={task.id}
      style={{ height: Math.max(2, (value / yMax) * PLOT_HEIGHT) }}
      className={cn(shared, 'flex flex-col-reverse gap-px overflow-hidden rounded-t-[3px]')}
    >
      {segments.map((segment) => (
        <span key={segment.swatch} style={shareStyle(segment.value, total)} className={segment.swatch} />
      ))}
    </span>
  )
})
