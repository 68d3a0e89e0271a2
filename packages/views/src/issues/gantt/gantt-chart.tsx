import type { GanttZoom } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useFastScrollRange, useWindowedRange, type FindRange, type Range } from '../../windowing/use-windowed-range.ts'
import { useRestoredScrollEntry, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { usePublishedColumns } from '../peek/use-published-columns.ts'
import { useScrollKey } from '../surface/context/view-store.tsx'
import { BackgroundLayer } from './background-layer.tsx'
import { GanttAxis } from './gantt-axis.tsx'
import { computeRange, DAY_PX_BY_ZOOM, daysBetween } from './gantt-days.ts'
import { HEADER_HEIGHT, LEFT_COL_WIDTH, ROOM_BEFORE_TODAY, ROW_HEIGHT } from './gantt-sizes.ts'
import type { Timeline } from './gantt-timeline.ts'
import { FastScrollRow, ScheduledRow } from './scheduled-row.tsx'

const GANTT_SCROLL_KEY = 'gantt'
/** The number of additional rows to render above and below the visible ones. */
const OVERSCAN = 6
const nothing = (): Range => [0, 0]

interface GanttChartProps {
  /** The issues in display order. */
  rows: readonly Issue[]
  projectMap: ReadonlyMap<string, Project>
  today: number
  zoom: GanttZoom
}

/**
 * The chart, with the issues' titles at the left and their bars at the right. Only the visible rows and days are
 * rendered.
 */
export function GanttChart({ rows, projectMap, today, zoom }: GanttChartProps) {
  const { t } = useT('issues')
  const { start, end } = useMemo(() => computeRange(rows, today, zoom), [rows, today, zoom])
  // Keeps the same object while the days don't change, so that changing a title re-renders a single row.
  const timeline = useMemo(
    (): Timeline => ({
      range: { start, end },
      zoom,
      dayPx: DAY_PX_BY_ZOOM[zoom],
      todayOffset: daysBetween(start, today),
      totalDays: daysBetween(start, end),
    }),
    [start, end, zoom, today],
  )
  const { dayPx, totalDays } = timeline

  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const scrollKey = useScrollKey(GANTT_SCROLL_KEY)
  const restore = useRestoredScrollRef(scrollKey)
  const attachScroller = useCallback(
    (element: HTMLElement | null) => {
      restore(element)
      setScroller(element)
    },
    [restore],
  )
  useTodayInView(scroller, timeline)

  const order = useMemo(() => [rows.map(({ id }) => id)], [rows])
  const reveal = useCallback(
    (issueId: string) => {
      const top = order[0]!.indexOf(issueId) * ROW_HEIGHT
      scroller?.scrollTo({ top: top - (scroller.clientHeight - HEADER_HEIGHT) / 2 })
    },
    [order, scroller],
  )
  usePublishedColumns(order, reveal)

  const { range: drawnRows, isFastScroll } = useFastScrollRange(scroller, useVisibleRows(rows.length), nothing)
  const drawnDays = useDrawnDays(scroller, timeline)
  // The range can still belong to a longer list until its effect has run.
  const [from, to] = [Math.min(drawnRows[0], rows.length), Math.min(drawnRows[1], rows.length)]
  return (
    <div
      ref={attachScroller}
      data-tab-scroll-root={scrollKey}
      className="min-h-0 flex-1 overflow-auto overscroll-none bg-background border-t border-border"
      style={{ scrollPaddingTop: HEADER_HEIGHT, scrollPaddingLeft: LEFT_COL_WIDTH }}
    >
      <div className="w-max min-w-full">
        <div className="sticky top-0 z-20 flex border-b border-border bg-background" style={{ height: HEADER_HEIGHT }}>
          <div
            className="sticky left-0 z-10 flex flex-none items-end border-r border-border bg-background pb-1.5 pl-4 text-caption font-medium text-muted-foreground"
            style={{ width: LEFT_COL_WIDTH }}
          >
            {t(($) => $.gantt.header_issue)}
          </div>
          <GanttAxis timeline={timeline} drawn={drawnDays} />
        </div>
        <div
          className="relative isolate box-content border-b border-border"
          style={{ height: rows.length * ROW_HEIGHT, width: LEFT_COL_WIDTH + totalDays * dayPx }}
        >
          <BackgroundLayer timeline={timeline} drawn={drawnDays} height={rows.length * ROW_HEIGHT} />
          <div className="relative" style={{ paddingTop: from * ROW_HEIGHT }}>
            {rows
              .slice(from, to)
              .map((issue) =>
                isFastScroll ? (
                  <FastScrollRow key={issue.id} issue={issue} timeline={timeline} />
                ) : (
                  <ScheduledRow
                    key={issue.id}
                    issue={issue}
                    project={projectMap.get(issue.project_id ?? '')}
                    timeline={timeline}
                  />
                ),
              )}
          </div>
        </div>
      </div>
    </div>
  )
}

/** Scrolls to today when the chart opens, and again when its range or zoom changes. */
function useTodayInView(scroller: HTMLElement | null, { todayOffset, dayPx }: Timeline) {
  const saved = useRestoredScrollEntry(useScrollKey(GANTT_SCROLL_KEY))
  const range = `${todayOffset} ${dayPx}`
  /** The range in which the chart has scrolled to today. React runs the effect again when a hidden page is shown. */
  const seen = useRef((saved?.left ?? 0) > 0 ? range : undefined)
  useLayoutEffect(() => {
    if (!scroller || seen.current === range) return
    seen.current = range
    scroller.scrollTo({ left: todayOffset * dayPx - ROOM_BEFORE_TODAY })
  }, [scroller, range, todayOffset, dayPx])
}

const useVisibleRows = (count: number): FindRange =>
  useCallback(
    ({ scrollTop, clientHeight }, beyond) => {
      const first = Math.floor(scrollTop / ROW_HEIGHT) - Math.min(beyond, OVERSCAN)
      const last = Math.ceil((scrollTop + clientHeight - HEADER_HEIGHT) / ROW_HEIGHT) + Math.min(beyond, OVERSCAN)
      return [Math.max(0, Math.min(first, count)), Math.max(0, Math.min(last, count))]
    },
    [count],
  )

/**
 * The width, in pixels, by which the rendered range of days grows. The range is rounded to whole weeks, so that most
 * scroll events don't render anything.
 */
const WEEKS_PX = 280

function useDrawnDays(scroller: HTMLElement | null, { dayPx, totalDays }: Timeline) {
  const step = Math.ceil(WEEKS_PX / dayPx / 7) * 7
  const find = useCallback<FindRange>(
    ({ scrollLeft, clientWidth }, beyond) => {
      const more = beyond > 0 ? 1 : 0
      const first = Math.floor(scrollLeft / dayPx / step) - more
      const last = Math.ceil((scrollLeft + clientWidth - LEFT_COL_WIDTH) / dayPx / step) + more
      return [Math.max(0, first * step), Math.max(0, Math.min(last * step, totalDays))]
    },
    [dayPx, step, totalDays],
  )
  const [from, to] = useWindowedRange(scroller, find, nothing)
  return useMemo((): [number, number] => [Math.min(from, totalDays), Math.min(to, totalDays)], [from, to, totalDays])
}
