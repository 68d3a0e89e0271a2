import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ZoomIn, ZoomOut } from 'lucide-react'
import { memo, useEffect, useMemo, useRef, useState, type CSSProperties, type MouseEvent } from 'react'
import { formatLaneTotal } from '../activity/elapsed-time.ts'
import {
  formatTick,
  timelineTicks,
  type LaneSegment,
  type RunLanes,
  type SegmentKind,
  type ToolKindTotals,
} from './run-lanes.ts'

const ZOOM_STEPS = [1, 2, 4, 8, 16, 32]

/** Colours by kind of activity. All tools have the same colour. */
const SEGMENT_TONE: Record<SegmentKind, string> = {
  tool: 'bg-chart-2',
  think: 'bg-chart-others',
  report: 'bg-chart-1',
  error: 'bg-destructive',
}

interface RunTimelineProps {
  lanes: RunLanes
  toolKinds?: ToolKindTotals
  /** Offset of the selected step from the start of the axis. */
  selectedOffsetMs?: number | undefined
  onSeek: (offsetMs: number) => void
}

/** Zoomable timeline with one lane for the model and one for tools. */
export function RunTimeline({ lanes, toolKinds, selectedOffsetMs, onSeek }: RunTimelineProps) {
  const { t } = useT('agents')
  const { model, tool, modelMs, toolMs, totalMs } = lanes
  const scroller = useRef<HTMLDivElement>(null)
  const [zoom, setZoom] = useState(1)
  const ticks = useMemo(() => timelineTicks(totalMs, 6 * zoom), [totalMs, zoom])
  const selected = selectedOffsetMs === undefined ? undefined : clamp(selectedOffsetMs, 0, totalMs) / totalMs

  const frame = useRef(0)
  useEffect(() => () => cancelAnimationFrame(frame.current), [])
  const zoomTo = (next: number) => {
    const { scrollLeft, clientWidth } = scroller.current!
    const centre = (scrollLeft + clientWidth / 2) / (clientWidth * zoom)
    setZoom(next)
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(() => {
      if (scroller.current) scroller.current.scrollLeft = centre * clientWidth * next - clientWidth / 2
    })
  }

  useEffect(() => {
    const element = scroller.current
    if (!element || selected === undefined || zoom === 1) return
    const { scrollLeft, clientWidth } = element
    const position = selected * clientWidth * zoom
    if (position < scrollLeft || position > scrollLeft + clientWidth)
      element.scrollLeft = Math.max(0, position - clientWidth / 2)
  }, [selected, zoom])

  const toolKindNames: [number | undefined, string][] = [
    [toolKinds?.command, t(($) => $.transcript.tool_kind_command)],
    [toolKinds?.write, t(($) => $.transcript.tool_kind_write)],
    [toolKinds?.read, t(($) => $.transcript.tool_kind_read)],
    [toolKinds?.other, t(($) => $.transcript.tool_kind_misc)],
  ]
  const toolTitle = toolKindNames
    .flatMap(([ms = 0, name]) => (ms > 0 ? `${name} ${formatLaneTotal(ms)}` : []))
    .join(' · ')
  const modelLabel = t(($) => $.transcript.lane_model)
  const toolLabel = t(($) => $.transcript.lane_tool)
  return (
    <div data-slot="run-timeline" className="group/strip relative flex gap-3">
      <div className="flex w-36 flex-none flex-col gap-1 pt-5">
        <LaneLabel label={modelLabel} total={formatLaneTotal(modelMs)} />
        <LaneLabel label={toolLabel} total={formatLaneTotal(toolMs)} title={toolTitle} />
      </div>
      <div ref={scroller} className="min-w-0 flex-1 overflow-x-auto overflow-y-hidden overscroll-x-contain">
        <div className="relative flex flex-col gap-1" style={{ width: `${zoom * 100}%` }}>
          <div aria-hidden className="relative h-4 text-micro font-normal text-faint-foreground tabular-nums">
            {ticks.map((tick, index) => (
              <span
                key={tick}
                style={{ left: `${(tick / totalMs) * 100}%` }}
                className={cn(
                  'absolute whitespace-nowrap',
                  index > 0 && (index === ticks.length - 1 ? '-translate-x-full' : '-translate-x-1/2'),
                )}
              >
                {formatTick(tick)}
              </span>
            ))}
          </div>
          <LaneTrack label={modelLabel} segments={model} totalMs={totalMs} onSeek={onSeek} />
          <LaneTrack label={toolLabel} segments={tool} totalMs={totalMs} onSeek={onSeek} />
          {selected !== undefined && (
            <span
              aria-hidden
              style={{ left: `${selected * 100}%` }}
              className="pointer-events-none absolute inset-y-0 w-0.5 -translate-x-1/2 rounded-full bg-brand transition-[left] duration-150 motion-reduce:transition-none"
            />
          )}
        </div>
      </div>
      <ZoomControls zoom={zoom} onZoom={zoomTo} />
    </div>
  )
}

function ZoomControls({ zoom, onZoom }: { zoom: number; onZoom: (zoom: number) => void }) {
  const { t } = useT('agents')
  const step = ZOOM_STEPS.indexOf(zoom)
  return (
    <div
      className={cn(
        'absolute -top-1 right-0 flex items-center rounded-button-sm border border-surface-border bg-surface-raised text-caption tabular-nums shadow-surface',
        zoom === 1 && 'opacity-0 group-hover/strip:opacity-100 focus-within:opacity-100',
      )}
    >
      <IconButton
        size="icon-xs"
        label={t(($) => $.transcript.timeline_zoom_out)}
        disabled={step === 0}
        onClick={() => onZoom(ZOOM_STEPS[step - 1] ?? 1)}
      >
        <ZoomOut />
      </IconButton>
      <span className="min-w-7 text-center">{zoom}×</span>
      <IconButton
        size="icon-xs"
        label={t(($) => $.transcript.timeline_zoom_in)}
        disabled={step === -1 || step === ZOOM_STEPS.length - 1}
        onClick={() => onZoom(ZOOM_STEPS[step + 1]!)}
      >
        <ZoomIn />
      </IconButton>
    </div>
  )
}

const LaneLabel = ({ label, total, title }: { label: string; total: string; title?: string }) => (
  <span title={title || undefined} className="flex h-3 items-center gap-2 text-caption text-muted-foreground">
    <span className="min-w-0 flex-1 truncate">{label}</span>
    <span className="flex-none text-faint-foreground tabular-nums">{total}</span>
  </span>
)

interface LaneTrackProps {
  label: string
  segments: readonly LaneSegment[]
  totalMs: number
  onSeek: (offsetMs: number) => void
}

/**
 * A long run has thousands of segments. They get the length of the axis through a CSS variable, so that they don't render again when it
 * grows. They aren't in the tab order, because the list of steps offers the same by keyboard.
 */
function LaneTrack({ label, segments, totalMs, onSeek }: LaneTrackProps) {
  const seek = ({ target }: MouseEvent) => {
    const start = (target as HTMLElement).dataset['start']
    if (start !== undefined) onSeek(Number(start))
  }
  return (
    // One listener for all segments, which are the actual buttons.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      onClick={seek}
      style={{ '--total': totalMs } as CSSProperties}
      className="relative h-3 overflow-hidden rounded-xs bg-muted"
    >
      {segments.map((segment) => (
        <Segment key={segment.startMs} label={label} {...segment} />
      ))}
    </div>
  )
}

const share = (ms: number) => `calc(${ms} / var(--total) * 100%)`

const Segment = memo(function Segment({ label, startMs, durationMs, kind }: LaneSegment & { label: string }) {
  const duration = formatLaneTotal(durationMs)
  return (
    <button
      type="button"
      tabIndex={-1}
      data-start={startMs}
      title={`${label} · ${duration}`}
      aria-label={`${label} ${duration}`}
      style={{ left: share(startMs), width: share(durationMs) }}
      className={`absolute inset-y-0 min-w-px border-r border-page-canvas ${SEGMENT_TONE[kind]}`}
    />
  )
})
