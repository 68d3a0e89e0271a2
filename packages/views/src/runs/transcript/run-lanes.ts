import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { isCallStep, type CallStep, type MessageStep } from './build-steps.ts'
import { callKind } from './call-kind.ts'

export type SegmentKind = 'tool' | 'think' | 'report' | 'error'

export interface LaneSegment {
  /** The start of the segment, relative to the start of the axis. */
  startMs: number
  durationMs: number
  kind: SegmentKind
}

/** Splits the time of a run into tool calls and the model's work between them. Together, both lanes fill the axis without overlapping. */
export interface RunLanes {
  model: LaneSegment[]
  tool: LaneSegment[]
  modelMs: number
  toolMs: number
  totalMs: number
  /** Start of the axis in milliseconds since the epoch. */
  axisStart: number
}

interface Interval {
  start: number
  end: number
}

/** Merges intervals that overlap or touch. */
export function mergeIntervals(intervals: readonly Interval[]): Interval[] {
  const merged: Interval[] = []
  for (const { start, end } of intervals.toSorted((a, b) => a.start - b.start)) {
    const last = merged.at(-1)
    if (last && start <= last.end) last.end = Math.max(last.end, end)
    else merged.push({ start, end })
  }
  return merged
}

interface Stamped {
  at: number
  kind: string
}

/** Messages sorted by time, so that `kindForGap` can use a binary search. A long run has thousands of gaps. */
const stampMessages = (steps: readonly (CallStep | MessageStep)[]): Stamped[] =>
  steps
    .flatMap((step) => {
      const at = isCallStep(step) ? undefined : parseTime(step.startedAt)
      return at === undefined ? [] : { at, kind: step.kind }
    })
    .toSorted((a, b) => a.at - b.at)

function firstFrom(messages: readonly Stamped[], time: number): number {
  let [low, high] = [0, messages.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (messages[middle]!.at < time) low = middle + 1
    else high = middle
  }
  return low
}

/** What the model did between two calls: an error counts before text, and text before thinking. `messages` must come from `stampMessages`. */
export function kindForGap(messages: readonly Stamped[], from: number, to: number): 'think' | 'report' | 'error' {
  let hasProse = false
  for (let index = firstFrom(messages, from); index < messages.length && messages[index]!.at <= to; index += 1) {
    const { kind } = messages[index]!
    if (kind === 'error') return 'error'
    hasProse ||= kind === 'text'
  }
  return hasProse ? 'report' : 'think'
}

const totalOf = (segments: readonly LaneSegment[]) => segments.reduce((sum, { durationMs }) => sum + durationMs, 0)

/** Builds the lanes of a run. Returns undefined if the steps have no valid times. */
export function buildLanes(
  steps: readonly (CallStep | MessageStep)[],
  runStart?: string | null,
  runEnd?: string | null,
): RunLanes | undefined {
  let [axisStart, axisEnd] = [Infinity, -Infinity]
  const spans: Interval[] = []
  const include = (time: number | undefined) => {
    if (time === undefined) return
    axisStart = Math.min(axisStart, time)
    axisEnd = Math.max(axisEnd, time)
  }
  for (const step of steps) {
    const start = parseTime(step.startedAt)
    include(start)
    if (!isCallStep(step)) continue
    const end = parseTime(step.endedAt)
    include(end)
    if (start !== undefined && end !== undefined && end > start) spans.push({ start, end })
  }
  if (axisStart === Infinity) return undefined
  include(parseTime(runStart))
  include(parseTime(runEnd))
  const totalMs = axisEnd - axisStart
  if (totalMs <= 0) return undefined

  const messages = stampMessages(steps)
  const [model, tool]: [LaneSegment[], LaneSegment[]] = [[], []]
  let cursor = axisStart
  const closeGap = (end: number) => {
    if (end <= cursor) return
    const kind = kindForGap(messages, cursor, end)
    model.push({ startMs: cursor - axisStart, durationMs: end - cursor, kind })
  }
  for (const { start, end } of mergeIntervals(spans)) {
    closeGap(start)
    tool.push({ startMs: start - axisStart, durationMs: end - start, kind: 'tool' })
    cursor = end
  }
  closeGap(axisEnd)
  return { model, tool, modelMs: totalOf(model), toolMs: totalOf(tool), totalMs, axisStart }
}

const [SECOND, MINUTE] = [1000, 60_000]
const tickIntervals = [
  ...[1, 5, 15, 30].map((count) => count * SECOND),
  ...[1, 2, 5, 10, 15, 30, 60, 120, 360].map((count) => count * MINUTE),
]

/** Offsets of the axis labels. The last one is the end of the axis. */
export function timelineTicks(totalMs: number, maxTicks = 6): number[] {
  if (!Number.isFinite(totalMs) || totalMs <= 0) return []
  const interval = tickIntervals.find((one) => totalMs / one <= maxTicks) ?? tickIntervals.at(-1)!
  const ticks: number[] = []
  for (let tick = 0; tick < totalMs; tick += interval) ticks.push(tick)
  if (ticks.length > 1 && totalMs - ticks.at(-1)! < interval / 2) ticks.pop()
  return [...ticks, totalMs]
}

export type ToolKindTotals = Record<'command' | 'write' | 'read' | 'other', number>

/** Total duration of the calls by kind of tool, in milliseconds. Overlapping calls count in full. */
export function toolKindTotals(steps: readonly (CallStep | MessageStep)[]): ToolKindTotals {
  const totals: ToolKindTotals = { command: 0, write: 0, read: 0, other: 0 }
  for (const step of steps) {
    if (!isCallStep(step) || step.durationMs === undefined) continue
    const kind = callKind(step.call?.input)
    totals[kind === 'search' ? 'read' : kind] += step.durationMs
  }
  return totals
}

/** Formats a time for the labels of the axis, like "1m 30s" or "2m". */
export function formatTick(ms: number): string {
  const total = Math.round(ms / SECOND)
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor((total % 3600) / 60), total % 60]
  if (hours > 0) return minutes === 0 ? `${hours}h` : `${hours}h ${minutes}m`
  if (minutes > 0) return seconds === 0 ? `${minutes}m` : `${minutes}m ${seconds}s`
  return `${seconds}s`
}

/** The first step that started at or after the offset, else the last step. */
export function stepAtOffset(
  steps: readonly (CallStep | MessageStep)[],
  { axisStart }: RunLanes,
  offsetMs: number,
): CallStep | MessageStep | undefined {
  return steps.find(({ startedAt }) => (parseTime(startedAt) ?? -Infinity) >= axisStart + offsetMs) ?? steps.at(-1)
}
