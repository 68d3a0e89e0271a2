import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback, useEffectEvent, useLayoutEffect, useState, type ReactNode } from 'react'
import { AnimatedRows } from '../../popups/animated-rows.tsx'
import { useWindowedRange, type Range } from '../../windowing/use-windowed-range.ts'

/**
 * Up to this number of rows, all are rendered and removed ones are animated. Longer lists only render the visible rows.
 */
const MAX_ANIMATED_ROWS = 60
/** The number of rows to render before the list is measured. */
const FIRST_ROWS = 24

const exitClass = cn(
  'transition-[height,opacity] duration-(--duration-fast) ease-out [interpolate-size:allow-keywords] motion-reduce:transition-none',
  'data-[presence=leaving]:pointer-events-none data-[presence=leaving]:h-0 data-[presence=leaving]:overflow-clip data-[presence=leaving]:opacity-0',
)

const noMarks = {}
const markExiting = (_session: ChatSession, isLeaving: boolean) =>
  isLeaving ? { 'data-chat-row-exiting': '' } : noMarks

interface SessionHistoryListProps {
  sessions: readonly ChatSession[]
  /** The open chat. The list scrolls to it. */
  activeSessionId: string | null
  /** Renders a chat. The element must have the ARIA role "row". */
  renderRow: (session: ChatSession) => ReactNode
  /** Rendered below the last row. */
  footer?: ReactNode
  /** The maximum height in pixels. Without it, the list fills its container. */
  maxHeight?: number
  /** The height of each row in pixels. */
  estimatedRowHeight?: number
  /** Whether to animate removed rows. Only works in short lists. */
  animateExit?: boolean
  className?: string
}

/** A scrollable list of chats. */
export function SessionHistoryList(props: SessionHistoryListProps) {
  const {
    sessions,
    activeSessionId,
    renderRow,
    footer,
    maxHeight,
    estimatedRowHeight = 56,
    animateExit = false,
    className,
  } = props
  const { t } = useT('chat')
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const isAnimated = animateExit && sessions.length <= MAX_ANIMATED_ROWS

  // An effect event, so that the list doesn't move when a new message changes the order.
  const scrollTo = useEffectEvent((list: HTMLElement, sessionId: string) => {
    const top = sessions.findIndex(({ id }) => id === sessionId) * estimatedRowHeight
    list.scrollTop = clamp(list.scrollTop, top + estimatedRowHeight - list.clientHeight, top)
  })
  const activeId = sessions.find(({ id }) => id === activeSessionId)?.id
  useLayoutEffect(() => {
    if (scroller && activeId) scrollTo(scroller, activeId)
  }, [scroller, activeId])

  return (
    <div
      ref={setScroller}
      data-chat-session-scroller=""
      className={cn('min-h-0 overflow-y-auto overscroll-contain', maxHeight === undefined && 'flex-1', className)}
      style={
        maxHeight === undefined ? undefined : { height: Math.min(maxHeight, sessions.length * estimatedRowHeight) }
      }
    >
      <div
        role={sessions.length > 0 ? 'grid' : undefined}
        aria-label={sessions.length > 0 ? t(($) => $.window.history_group) : undefined}
      >
        {isAnimated ? (
          <AnimatedRows items={sessions} keyOf={({ id }) => id} rowClass={exitClass} rowProps={markExiting}>
            {renderRow}
          </AnimatedRows>
        ) : (
          <SessionRows scroller={scroller} sessions={sessions} renderRow={renderRow} rowHeight={estimatedRowHeight} />
        )}
      </div>
      {footer}
    </div>
  )
}

interface SessionRowsProps {
  scroller: HTMLElement | null
  sessions: readonly ChatSession[]
  renderRow: (session: ChatSession) => ReactNode
  rowHeight: number
}

function SessionRows({ scroller, sessions, renderRow, rowHeight }: SessionRowsProps) {
  const count = sessions.length
  const find = useCallback(
    ({ scrollTop, clientHeight }: HTMLElement, beyond: number): Range => {
      const from = clamp(Math.floor(scrollTop / rowHeight) - beyond, 0, count)
      return [from, clamp(Math.ceil((scrollTop + clientHeight) / rowHeight) + beyond, from, count)]
    },
    [count, rowHeight],
  )
  const range = useWindowedRange(scroller, find, () => [0, FIRST_ROWS])
  // The range is limited, because it may have been computed for a longer list.
  const [from, to] = [Math.min(range[0], count), Math.min(range[1], count)]
  return (
    <div className="relative" style={{ height: count * rowHeight }}>
      {sessions.slice(from, to).map((session, index) => (
        <div
          key={session.id}
          className="absolute inset-x-0"
          style={{ top: (from + index) * rowHeight, height: rowHeight }}
        >
          {renderRow(session)}
        </div>
      ))}
    </div>
  )
}
