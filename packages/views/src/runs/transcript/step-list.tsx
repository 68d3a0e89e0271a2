import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useImperativeHandle, useMemo, useRef, useState, type Ref } from 'react'
import { startsOf } from '../../windowing/stack-items.ts'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import { isCallStep, type TranscriptStep } from './build-steps.ts'
import { followLiveEnd } from './follow-live-end.ts'
import { createLiveEndFollow } from './live-end-follow.ts'
import { offsetOf } from './step-times.tsx'
import { isGroupStep, TranscriptRow } from './transcript-row.tsx'

export interface StepListHandle {
  /** Scrolls to a step or the group that contains it. */
  reveal: (seq: number) => void
}

interface StepListProps {
  ref: Ref<StepListHandle>
  /** The steps, oldest first. */
  rows: readonly TranscriptStep[]
  isLive: boolean
  /** Shown if there are no rows. */
  emptyText: string
  formatText: (text: string) => string
  runStartMs: number | undefined
  selectedSeq: number | undefined
  onSelect: (seq: number) => void
  expandedGroups: readonly number[]
  onToggleGroup: (seq: number) => void
}

/** Distance beyond the visible area in which rows are rendered, in pixels. */
const OVERSCAN = 400
const ROW_HEIGHT = 26
const PROSE_LINE_HEIGHT = 22
const PROSE_LINE_CHARS = 100

const holds = (row: TranscriptStep, seq: number) =>
  row.seq === seq || (isGroupStep(row) && row.steps.some((step) => step.seq === seq))

function estimateHeight(row: TranscriptStep, isExpanded: boolean): number {
  if (isGroupStep(row)) return ROW_HEIGHT * (isExpanded ? row.steps.length + 1 : 1)
  if (isCallStep(row) || row.kind !== 'text') return ROW_HEIGHT
  return 8 + PROSE_LINE_HEIGHT * Math.ceil((row.item.content?.length ?? 0) / PROSE_LINE_CHARS + 0.5)
}

/** List of steps, newest first. While the run is live, the view stays at the top until the reader scrolls away. */
export function StepList({ ref, rows, isLive, emptyText, expandedGroups, ...shared }: StepListProps) {
  const { t } = useT('agents')
  const newestFirst = useMemo(() => rows.toReversed(), [rows])
  const keys = useMemo(() => newestFirst.map(({ seq }) => String(seq)), [newestFirst])
  const [heights] = useState(() => new Map<string, number>())
  const stack = {
    keys,
    heights,
    estimate: (index: number) => estimateHeight(newestFirst[index]!, expandedGroups.includes(newestFirst[index]!.seq)),
  }

  const scroller = useRef<HTMLDivElement>(null)
  const [follow] = useState(() => createLiveEndFollow())
  useEffect(() => follow.setActive(isLive), [follow, isLive])
  useEffect(() => {
    const element = scroller.current!
    return followLiveEnd(element, follow, {
      edge: 'top',
      distance: () => element.scrollTop,
      pin: () => {
        element.scrollTop = 0
      },
    })
  }, [follow])
  useImperativeHandle(ref, () => ({
    reveal(seq) {
      const index = newestFirst.findIndex((row) => holds(row, seq))
      const element = scroller.current
      if (index === -1 || !element) return
      follow.disengage()
      element.scrollTop = startsOf(stack)[index]! - element.clientHeight / 3
    },
  }))

  // Steps that exist when the transcript opens aren't animated.
  const newestSeq = newestFirst[0]?.seq
  const [seenSeq, setSeenSeq] = useState(newestSeq)
  useEffect(() => setSeenSeq(newestSeq), [newestSeq])

  // The latest known time, because steps that arrive as events may have none until the run ends.
  const lastStart = newestFirst.find(({ startedAt }) => parseTime(startedAt) !== undefined)?.startedAt
  const offsetChars = offsetOf(lastStart, shared.runStartMs)?.length ?? 0
  return (
    <div
      ref={scroller}
      role="region"
      aria-label={t(($) => $.transcript.steps_label)}
      // Focusable, so that it can be scrolled by keyboard.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      data-tab-scroll-root="transcript"
      // `relative` keeps the steps' texts for screen readers, which are absolutely positioned, from making the dialog scrollable.
      className="focus-inset relative min-w-0 flex-1 overflow-y-auto overscroll-contain [overflow-anchor:none]"
    >
      <div className="px-3 py-2">
        {rows.length === 0 ? (
          <p className="py-16 text-center text-body text-muted-foreground">{emptyText}</p>
        ) : (
          <WindowedStack {...stack} margin={OVERSCAN}>
            {(index) => {
              const row = newestFirst[index]!
              return (
                <TranscriptRow
                  {...shared}
                  row={row}
                  entering={seenSeq !== undefined && row.seq > seenSeq}
                  offsetChars={offsetChars}
                  isLive={isLive}
                  expanded={expandedGroups.includes(row.seq)}
                />
              )
            }}
          </WindowedStack>
        )}
      </div>
    </div>
  )
}
