/*
 * Draws how an issue's cost grew over time, with a lane of run bars per agent below the curve and
 * a card for whatever is under the pointer. The timeline arrives already computed, and the code
 * here turns its milliseconds and dollars into fractions of the plot, which end up as percentages
 * in styles. A pointer event goes the other way: it becomes a time and a lane, kept as the one
 * piece of state. Each render derives the hovered run, the dot, the time tag and the card from it.
 * Curve and LaneBars are memoised, so they rely on the timeline's objects keeping their identity
 * between renders.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { memo, useMemo, useRef, useState, type CSSProperties, type PointerEvent, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { formatUsd } from '../../usage/format-usage.ts'
import { useTriggerText } from '../run-labels.ts'
import { RunTriggerLabel } from '../run-trigger-label.tsx'
import { ChartHeader, formatTick, HOVER_CARD_ROOM_PX, percent } from './chart-frame.tsx'
import { LONGEST_IN_HOURS_MS, niceTicks, stepCurvePath, timeTicks } from './chart-scales.ts'
import { idleSpanAround, startOfDay, type IssueRunTimeline, type TimelineRun } from './issue-run-timeline.ts'
import { ChartCard, useRunState } from './run-hover-card.tsx'
import { UNDER_A_SECOND, useRunTimeFormats } from './use-run-time-formats.ts'

/**
 * Height of the cost plot in pixels. The lane names and the cost axis receive the same value
 * through plotHeight, which keeps the three columns level.
 */
const PLOT_HEIGHT = 120
/**
 * How far the pointer may be from a bar and still hit it. On a plot 800 px wide that spans 10
 * hours, 4 px are 3 minutes.
 */
const HOVER_SLOP_PX = 4
/**
 * Half the width reserved for the time at the pointer. It decides both which tick labels give way
 * and when the tag stops being centred near an edge.
 */
const TIME_TAG_HALF_PX = 44

interface Hover {
  /**
   * In milliseconds, already clamped to the timeline's extent.
   */
  t: number
  /** The agent of the hovered lane. Undefined above the curve. */
  agentId: string | undefined
  /**
   * Width of the plot in pixels when the event fired. Kept with the time so that rendering can
   * convert between pixels and milliseconds without measuring the DOM.
   */
  width: number
}

/** The run at this time, else one within the tolerance. If there are several, the one that started last. */
function runIndexAt(runs: readonly TimelineRun[], t: number, tolerance: number, agentId: string | undefined): number {
  // Searching from the end finds the latest start only while the runs are sorted by start. Both
  // bounds are inclusive, and without an agent the runs of all lanes are candidates.
  const find = (slack: number) =>
    runs.findLastIndex(
      ({ task, startMs, endMs }) =>
        (agentId === undefined || task.agent_id === agentId) && startMs - slack <= t && t <= endMs + slack,
    )
  // A run that covers the time wins over one that is merely close. If A ends at 100 and B starts
  // at 102, time 100 gives A, whereas a single search with a tolerance of 4 would give B.
  const exact = find(0)
  return exact === -1 ? find(tolerance) : exact
}

/**
 * The curve is a step function, so the last step at or before the time counts, which needs steps
 * in ascending order. With steps of $1 at 10 and $3 at 20, time 15 gives 1, time 20 gives 3 and
 * time 5 gives 0.
 */
const cumulativeCostAt = ({ cumulative }: IssueRunTimeline, t: number): number =>
  cumulative.findLast((step) => step.t <= t)?.cost ?? 0

/**
 * Being active takes precedence: a running run that is also the peak keeps the active colour.
 */
function laneTone({ active }: TimelineRun, isPeak: boolean): string {
  if (active) return 'bg-info'
  return isPeak ? 'bg-chart-1' : 'bg-chart-2'
}

interface RunCumulativeChartProps {
  timeline: IssueRunTimeline
  viewSwitch: ReactNode
}

/** Cumulative cost of an issue, above one lane per agent. */
export function RunCumulativeChart({ timeline, viewSwitch }: RunCumulativeChartProps) {
  const { t } = useT('issues')
  const { runs, totalCost, pricedCount, domain, extent, cumulative, peak, lanes } = timeline
  const [start, end] = domain
  // Fraction of the plot's width, 0 at the start of the domain and 1 at its end. It divides by the
  // length of the domain, so the end must be later than the start.
  const x = (ms: number) => (ms - start) / (end - start)
  const ticks = niceTicks(totalCost)
  // The highest tick is the top of the plot. The fallback keeps y a number if there are no ticks.
  const yMax = ticks.at(-1) ?? 1
  // Inverted, because CSS measures top downwards. With a yMax of 8, a cost of 6 gives 0.25, which
  // is 30 px below the top of a 120 px plot.
  const y = (cost: number) => 1 - cost / yMax
  // Without a priced run the cost area collapses to nothing and the lanes move up to the top.
  const plotHeight = pricedCount > 0 ? PLOT_HEIGHT : 0

  const plot = useRef<HTMLDivElement>(null)
  const [hover, setHover] = useState<Hover>()
  // Handles pointer down as well as move, so a tap that involves no movement also selects a run.
  const follow = ({ clientX, target }: PointerEvent) => {
    const { left, width } = plot.current!.getBoundingClientRect()
    // A plot without width would lead to a division by zero here and again in the hover tolerance.
    if (width === 0) return
    const moment = start + ((clientX - left) / width) * (end - start)
    // The lane comes from the DOM element under the pointer, not from the vertical position. That
    // is why the time grid and the hover card ignore pointer events: otherwise they could become
    // the target and hide the lane below them.
    const agentId = (target as Element).closest<HTMLElement>('[data-lane]')?.dataset['lane']
    setHover({ t: clamp(moment, ...extent), agentId, width })
  }
  // The slop is converted from pixels to milliseconds at the width of the last event. The index is
  // undefined without a hover and -1 if no run is near; in both cases there is no hovered run.
  const hoveredIndex = hover && runIndexAt(runs, hover.t, (HOVER_SLOP_PX / hover.width) * (end - start), hover.agentId)
  const hovered = hoveredIndex === undefined ? undefined : runs[hoveredIndex]
  // For a run the dot marks its end, where its cost has been added, and not the time at the
  // pointer. Between runs it follows the curve at the pointer. A run without usage gets no dot,
  // since it has no cost to point at.
  const dot =
    !hover || plotHeight === 0 || (hovered && !hovered.usage)
      ? undefined
      : hovered
        ? { t: hovered.endMs, cost: hovered.costSoFar }
        : { t: hover.t, cost: cumulativeCostAt(timeline, hover.t) }
  const last = cumulative.at(-1)
  // Matched by exact time, so the label only appears if the curve has a step at the very end of
  // the peak run.
  const peakStep = peak && cumulative.find((step) => step.t === peak.endMs)
  const legend = [
    ...(pricedCount > 0
      ? [{ key: 'total', name: t(($) => $.runs_timeline.legend_cumulative), swatch: 'h-0.5 w-3 bg-chart-1' }]
      : []),
    { key: 'run', name: t(($) => $.runs_timeline.legend_run), swatch: 'h-2 w-3 bg-chart-2' },
  ]
  // Three columns side by side: names, plot and cost axis. The empty strip below the lanes leaves
  // room for the time labels. When the dot is in the upper half, the card moves down by 40% of the
  // plot, 48 px of 120, to keep clear of it. Axis ticks closer than 0.12 of the height to the
  // final cost, about 14 px, lose their label, so that the two texts don't overlap.
  return (
    <div className="flex flex-col gap-3">
      <ChartHeader legend={legend}>{viewSwitch}</ChartHeader>
      <div
        role="img"
        aria-label={t(($) => $.runs_timeline.cumulative_aria, { count: runs.length, cost: formatUsd(totalCost) })}
        className="flex gap-3"
      >
        <LaneNames timeline={timeline} plotHeight={plotHeight} />
        <div
          ref={plot}
          aria-hidden
          onPointerMove={follow}
          onPointerDown={follow}
          onPointerLeave={() => setHover(undefined)}
          className="group/plot relative min-w-0 flex-1"
        >
          <TimeGrid domain={domain} hover={hover} x={x} />
          <div className="relative" style={{ height: plotHeight }}>
            {plotHeight > 0 && (
              <>
                {ticks.map((tick) => (
                  <span key={tick} style={{ top: percent(y(tick)) }} className="absolute inset-x-0 h-px bg-border" />
                ))}
                {last && (
                  <>
                    <Curve cumulative={cumulative} domain={domain} yMax={yMax} />
                    <Dot style={{ left: percent(x(last.t)), top: percent(y(last.cost)) }} className="bg-chart-1" />
                  </>
                )}
                {dot && (
                  <Dot style={{ left: percent(x(dot.t)), top: percent(y(dot.cost)) }} className="bg-foreground" />
                )}
                {peak && peakStep && (
                  <PeakLabel
                    run={peak}
                    className="transition-opacity duration-150 group-hover/plot:opacity-0"
                    style={peakPlace(x(peakStep.t), y(peakStep.cost))}
                  />
                )}
              </>
            )}
          </div>
          {lanes.map(({ agentId, runs: own }) => (
            <div key={agentId} data-lane={agentId} className="relative h-6">
              <LaneBars runs={own} domain={domain} peak={peak} hovered={hovered} />
            </div>
          ))}
          <div className="h-5" />
          {hover && (
            <HoverCard
              hover={hover}
              position={x(hover.t)}
              top={dot && y(dot.cost) < 0.5 ? Math.round(plotHeight * 0.4) : 0}
            >
              {hovered ? (
                <CumulativeRunCard run={hovered} />
              ) : (
                <IdleHoverCard
                  {...idleSpanAround(runs, hover.t, hover.agentId)}
                  total={pricedCount > 0 ? cumulativeCostAt(timeline, hover.t) : undefined}
                />
              )}
            </HoverCard>
          )}
        </div>
        <div
          aria-hidden
          style={{ height: plotHeight }}
          className="relative w-12 flex-none text-caption text-faint-foreground tabular-nums"
        >
          {last &&
            ticks
              .filter((tick) => Math.abs(y(tick) - y(last.cost)) >= 0.12)
              .map((tick) => (
                <span key={tick} style={{ top: percent(y(tick)) }} className="absolute -translate-y-1/2">
                  {formatTick(tick)}
                </span>
              ))}
          {last && plotHeight > 0 && (
            <span
              style={{ top: percent(y(last.cost)) }}
              className="absolute -translate-y-1/2 font-medium text-foreground"
            >
              {formatUsd(last.cost)}
            </span>
          )}
        </div>
      </div>
    </div>
  )
}

interface CurveProps extends Pick<IssueRunTimeline, 'cumulative' | 'domain'> {
  yMax: number
}

/** Memoised, so that it doesn't render while the pointer moves. */
const Curve = memo(function Curve({ cumulative, domain, yMax }: CurveProps) {
  // The path has to use the 1000 by 100 units of the viewBox, which is then stretched to the size
  // of the plot. The non-scaling stroke keeps the line equally thick despite the uneven
  // stretching.
  const { line, area } = stepCurvePath(cumulative, domain, yMax)
  return (
    <svg viewBox="0 0 1000 100" preserveAspectRatio="none" className="absolute inset-0 size-full">
      <path d={area} className="fill-chart-1/10" />
      <path
        d={line}
        fill="none"
        strokeWidth={2}
        strokeLinejoin="round"
        vectorEffect="non-scaling-stroke"
        className="stroke-chart-1"
      />
    </svg>
  )
})

interface LaneBarsProps extends Pick<IssueRunTimeline, 'domain' | 'peak'> {
  runs: readonly TimelineRun[]
  /**
   * Compared by identity, like the peak, so the lanes must hold the same run objects as the
   * timeline's list of runs. With copies, each bar would be dimmed during a hover.
   */
  hovered: TimelineRun | undefined
}

/** Memoised, so that the bars only render when the pointer moves to another run. */
const LaneBars = memo(function LaneBars({ runs, domain: [start, end], peak, hovered }: LaneBarsProps) {
  // Converts a length of time, not a moment, so positions have to subtract the start first. In a
  // domain of 10 hours, a run of 2 hours is 20% wide.
  const share = (ms: number) => percent(ms / (end - start))
  // The minimum width keeps very short runs visible, which means that such a bar can be wider than
  // its actual duration.
  return runs.map((run) => (
    <span
      key={run.task.id}
      style={{ left: share(run.startMs - start), width: share(run.endMs - run.startMs) }}
      className={cn(
        'absolute inset-y-1.5 min-w-[3px] rounded-[2px]',
        laneTone(run, run === peak),
        hovered && hovered !== run && 'opacity-35',
      )}
    />
  ))
})

const Dot = ({ style, className }: { style: CSSProperties; className: string }) => (
  <span
    style={style}
    className={cn('absolute size-2 -translate-1/2 rounded-full ring-2 ring-(--popover)', className)}
  />
)

/**
 * The spacer and the row height repeat those of the plot column. If the lanes change their height,
 * the rows here must change with them, or names and bars drift apart.
 */
function LaneNames({ timeline: { lanes }, plotHeight }: { timeline: IssueRunTimeline; plotHeight: number }) {
  const { getActorName } = useActorName()
  return (
    <div aria-hidden className="w-32 flex-none text-caption text-muted-foreground">
      <div style={{ height: plotHeight }} />
      {lanes.map(({ agentId }) => (
        <div key={agentId} className="flex h-6 items-center gap-1.5">
          <ActorAvatar actorType="agent" actorId={agentId} size="xs" profileLink={false} />
          <span className="truncate">{getActorName('agent', agentId)}</span>
        </div>
      ))}
    </div>
  )
}

interface TimeGridProps {
  domain: readonly [number, number]
  hover: Hover | undefined
  x: (ms: number) => number
}

/** Vertical lines with their times. The time at the pointer hides the labels next to it. */
function TimeGrid({ domain, hover, x }: TimeGridProps) {
  const { weekday, time, dateAndTime } = useRunTimeFormats()
  // The grid renders on each pointer move, but the ticks depend on the domain alone.
  const ticks = useMemo(() => timeTicks(domain), [domain])
  const isLong = domain[1] - domain[0] > LONGEST_IN_HOURS_MS
  // Pixels from the left edge of the plot. Undefined exactly when there is no hover, which is what
  // the non-null assertions below rely on.
  const offset = hover && x(hover.t) * hover.width
  // On a plot 880 px wide, a tick in the middle is at 440 px. With the pointer at 470 px the
  // distance is 30, less than 44, so the label is hidden while its line stays.
  const isCovered = (t: number) => hover && Math.abs(x(t) * hover.width - offset!) < TIME_TAG_HALF_PX
  // Keeps the tag inside the plot. With a room of 800 px, it starts at the line for position 20,
  // ends at the line for 770 and is centred on it for 400.
  const tag = (position: number, room: number) =>
    position < TIME_TAG_HALF_PX ? '' : position > room - TIME_TAG_HALF_PX ? '-translate-x-full' : '-translate-x-1/2'
  return (
    <div className="pointer-events-none absolute inset-0 text-caption text-faint-foreground tabular-nums">
      {ticks.map(({ t, kind }) => (
        <span key={t} style={{ left: percent(x(t)) }} className="absolute inset-y-0 w-px bg-border">
          {!isCovered(t) && (
            <span className={cn('absolute bottom-0 bg-popover whitespace-nowrap', x(t) > 0.92 && 'right-0')}>
              {kind === 'day' ? weekday(t) : time(t)}
            </span>
          )}
        </span>
      ))}
      {hover && (
        <span style={{ left: offset }} className="absolute inset-y-0 w-px bg-faint-foreground">
          <span
            className={cn(
              'absolute bottom-0 rounded-xs bg-primary px-1 whitespace-nowrap text-primary-foreground',
              tag(offset!, hover.width),
            )}
          >
            {isLong ? dateAndTime(hover.t) : time(hover.t)}
          </span>
        </span>
      )}
    </div>
  )
}

interface HoverCardProps {
  hover: Hover
  position: number
  top: number
  children: ReactNode
}

function HoverCard({ hover: { width }, position, top, children }: HoverCardProps) {
  const left = position * width
  // If too little room is left on the right, the card is anchored by its right edge and so opens
  // to the left of the pointer, again with a gap of 10 px.
  const place = width - left < HOVER_CARD_ROOM_PX ? { right: width - left + 10 } : { left: left + 10 }
  return (
    <div style={{ ...place, top }} className="pointer-events-none absolute z-10">
      {children}
    </div>
  )
}

/** Top left of the point, or bottom right near the start of the axis. */
const peakPlace = (x: number, y: number): CSSProperties =>
  x >= 0.3
    ? { right: `calc(${percent(1 - x)} + 6px)`, bottom: `calc(${percent(1 - y)} + 2px)` }
    : { left: `calc(${percent(x)} + 6px)`, top: `calc(${percent(y)} + 4px)` }

interface PeakLabelProps {
  run: TimelineRun
  className: string
  style: CSSProperties
}

/** Label of the most expensive run. */
function PeakLabel({ run: { task, usage }, className, style }: PeakLabelProps) {
  const trigger = useTriggerText(task)
  return (
    <span style={style} className={cn('absolute max-w-64 truncate text-caption text-muted-foreground', className)}>
      <span className="font-medium text-foreground tabular-nums">+{formatUsd(usage?.cost ?? 0)}</span>{' '}
      <RunTriggerLabel
        task={task}
        fallback={trigger}
        render={(label) => [task.issue_identifier, label].filter(Boolean).join(' · ')}
      />
    </span>
  )
}

function CumulativeRunCard({ run }: { run: TimelineRun }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { dateAndTime } = useRunTimeFormats()
  // The total up to this run is known even if the run itself has no usage, so the card shows it
  // next to the text for missing usage.
  const { task, usage, startMs, costSoFar } = run
  const trigger = useTriggerText(task)
  const state = useRunState(run)
  return (
    <ChartCard>
      <RunTriggerLabel
        task={task}
        fallback={trigger}
        render={(label) => (
          <p className="truncate text-label">{[task.issue_identifier, label].filter(Boolean).join(' · ')}</p>
        )}
      />
      <p className="flex items-center gap-1.5 text-muted-foreground">
        <ActorAvatar actorType="agent" actorId={task.agent_id} size="xs" profileLink={false} />
        <span className="min-w-0">
          {[getActorName('agent', task.agent_id), dateAndTime(startMs), state].join(' · ')}
        </span>
      </p>
      <p className="tabular-nums">
        {usage ? formatUsd(usage.cost) : t(($) => $.runs_timeline.no_usage)} ·{' '}
        {t(($) => $.runs_timeline.tooltip_total, { cost: formatUsd(costSoFar) })}
      </p>
    </ChartCard>
  )
}

interface IdleHoverCardProps {
  fromMs: number | undefined
  toMs: number | undefined
  total: number | undefined
}

function IdleHoverCard({ fromMs, toMs, total }: IdleHoverCardProps) {
  const { t } = useT('issues')
  const { time, dateAndTime } = useRunTimeFormats()
  // Both ends are needed for a duration. With one missing, as undefined, the card leaves out the
  // whole line about the idle span.
  const isKnown = fromMs !== undefined && toMs !== undefined
  // Times alone are unambiguous only within one day. A gap from 23:00 to 01:00 crosses midnight,
  // so both ends get their date.
  const format = isKnown && startOfDay(fromMs) === startOfDay(toMs) ? time : dateAndTime
  return (
    <ChartCard>
      <p className="text-label">{t(($) => $.runs_timeline.hover_no_run)}</p>
      {isKnown && (
        <p className="text-muted-foreground tabular-nums">
          {format(fromMs)} → {format(toMs)} ·{' '}
          {t(($) => $.runs_timeline.hover_idle, {
            duration: formatDuration((toMs - fromMs) / 1000, UNDER_A_SECOND),
          })}
        </p>
      )}
      {total !== undefined && (
        <p className="tabular-nums">{t(($) => $.runs_timeline.tooltip_total, { cost: formatUsd(total) })}</p>
      )}
    </ChartCard>
  )
}
