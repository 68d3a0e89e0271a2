/*
 * Lists an issue's runs under day headings, using one windowed stack for the days and a nested one
 * for the runs of each day. The runs are grouped once per timeline, and the stacks then ask for
 * single days and rows by index. Measured heights and the set of open runs live in the outer
 * component, because days and rows come and go as the user scrolls. Titles and rows share a column
 * layout, whose cost column is sized through a CSS variable on the common parent.
 */
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { useMemo, useState, type CSSProperties } from 'react'
import { formatTokens, hasTokenFigure } from '../../usage/format-usage.ts'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import { useFormatSpend } from '../run-labels.ts'
import { groupRunsByDay, startOfDay, type IssueRunTimeline, type RunDayGroup } from './issue-run-timeline.ts'
import { columnsClass, RunListRow } from './run-list-row.tsx'
import { UNDER_A_SECOND, useRunTimeFormats, useStartOfToday } from './use-run-time-formats.ts'

interface RunDayListProps {
  timeline: IssueRunTimeline
  /** Whether to show each run's issue. Set if the runs belong to several issues. */
  showIssue: boolean
}

const OVERSCAN = 600
/**
 * Estimates for a heading and a closed row. An open run is taller than its estimate.
 */
const [HEADING_HEIGHT, ROW_HEIGHT] = [36, 36]

/** All runs of an issue by day, newest first. Only renders days and runs near the visible area. */
export function RunDayList({ timeline, showIssue }: RunDayListProps) {
  const days = useMemo(() => groupRunsByDay(timeline.runs), [timeline.runs])
  const keys = useMemo(() => days.map(({ dayMs }) => String(dayMs)), [days])
  /** The heights of days and runs, by their keys. */
  const [heights] = useState(() => new Map<string, number>())
  // Ids rather than state inside the rows, so a run is still open when its row leaves the window
  // and is rendered again.
  const [openRuns, setOpenRuns] = useState<readonly string[]>([])
  const dayLabel = useDayLabel()
  // Credits include the provider's name, so they need a wider column than dollars.
  const columns = { '--cost-column': timeline.totalCredits.size > 0 ? '8.5rem' : '4rem' } as CSSProperties
  // A day is estimated as its heading plus its rows: with 5 runs that is 36 + 5 × 36 = 216.
  return (
    <div style={columns}>
      <ColumnTitles />
      <WindowedStack
        keys={keys}
        heights={heights}
        estimate={(index) => HEADING_HEIGHT + days[index]!.runs.length * ROW_HEIGHT}
        margin={OVERSCAN}
      >
        {(index) => {
          // The index refers to the keys, which are built from the days in the same order, so the
          // entry exists.
          const group = days[index]!
          const label = dayLabel(group.dayMs)
          return (
            <section aria-label={label}>
              <DayHeading label={label} group={group} />
              <WindowedStack
                keys={group.runs.map(({ task }) => task.id)}
                heights={heights}
                estimate={() => ROW_HEIGHT}
                margin={OVERSCAN}
              >
                {(place) => {
                  const run = group.runs[place]!
                  return (
                    <RunListRow
                      run={run}
                      showIssue={showIssue}
                      open={openRuns.includes(run.task.id)}
                      onToggle={() => setOpenRuns((open) => toggled(open, run.task.id))}
                    />
                  )
                }}
              </WindowedStack>
            </section>
          )
        }}
      </WindowedStack>
    </div>
  )
}

function useDayLabel(): (dayMs: number) => string {
  const { t } = useT('issues')
  const { weekday } = useRunTimeFormats()
  const today = useStartOfToday()
  // One millisecond before midnight always falls on the previous day. Subtracting 24 hours instead
  // could skip a day when the clocks change, since a day can then have 23 hours.
  const yesterday = startOfDay(today - 1)
  // Compares for equality, so it expects the exact start of a day, as the groups provide it.
  return (dayMs) => {
    if (dayMs === today) return t(($) => $.runs_timeline.day_today)
    return dayMs === yesterday ? t(($) => $.runs_timeline.day_yesterday) : weekday(dayMs)
  }
}

/**
 * The empty cells hold the place of columns without a title. Removing one would shift the titles
 * after it into the wrong column.
 */
function ColumnTitles() {
  const { t } = useT('issues')
  return (
    <div
      aria-hidden
      className={`${columnsClass} sticky top-0 z-10 h-7 border-b border-border bg-popover text-caption text-faint-foreground`}
    >
      <span>{t(($) => $.runs_timeline.col_time)}</span>
      <span />
      <span>{t(($) => $.runs_timeline.col_trigger)}</span>
      <span />
      <span>{t(($) => $.runs_timeline.col_agent)}</span>
      <span>{t(($) => $.runs_timeline.col_model)}</span>
      <span className="truncate text-right">{t(($) => $.runs_timeline.col_duration)}</span>
      <span className="text-right">{t(($) => $.runs_timeline.col_tokens)}</span>
      <span className="text-right">{t(($) => $.runs_timeline.col_cost)}</span>
    </div>
  )
}

function DayHeading({ label, group }: { label: string; group: RunDayGroup }) {
  const { t } = useT('issues')
  const formatSpend = useFormatSpend()
  const { runs, agentMs, tokens } = group
  const hasUsage = runs.some(({ usage }) => usage)
  // Parts that don't apply become false and are filtered out before joining, so no separator is
  // left dangling. A day without any usage shows just the number of runs and, if above zero, their
  // duration.
  const summary = [
    t(($) => $.runs_timeline.day_runs, { count: runs.length }),
    agentMs > 0 && formatDuration(agentMs / 1000, UNDER_A_SECOND),
    hasUsage && hasTokenFigure(group) && t(($) => $.runs_timeline.tokens_count, { tokens: formatTokens(tokens) }),
    hasUsage && formatSpend(group),
  ]
  return (
    <h3 className="flex items-baseline justify-between gap-4 px-3 pt-3 pb-1 text-caption font-medium">
      {label}
      <span className="font-normal text-faint-foreground tabular-nums">{summary.filter(Boolean).join(' · ')}</span>
    </h3>
  )
}
