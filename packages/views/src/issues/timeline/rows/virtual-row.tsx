import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { watchNearness } from './nearness.ts'

/** How high each row was when it was last drawn, also for the page that shows it next. */
const heights = new Map<string, number>()
/** The rows that were drawn when their page was left: it comes back to the same place, and has them in its first picture. */
const drawn = new Set<string>()
const MOST_HEIGHTS = 20_000

function rememberHeight(id: string, height: number): void {
  if (height <= 0) return
  if (heights.size >= MOST_HEIGHTS) {
    heights.clear()
    drawn.clear()
  }
  heights.set(id, height)
}

/** On an element whose row must stay, such as one with an open dialog. */
export const KEEP_ROW = 'data-keep-row'
/** A menu or popover. An opened list of steps or activities may go, and comes back as it was. */
const openPopup = '[aria-haspopup]:not([aria-haspopup=false])[aria-expanded=true]'

/** Something in the row is in use: it must not go because the person scrolls. */
const isEngaged = (row: Element) =>
  row.contains(document.activeElement) ||
  row.querySelector(`[contenteditable=true], ${openPopup}, [${KEEP_ROW}]`) !== null ||
  document.getSelection()?.containsNode(row, true) === true

interface VirtualRowProps {
  /** The element's id, by which links and jumps find the row, drawn or not. */
  id: string
  scroller: HTMLElement | null
  /** About how high it will be, in px. */
  estimate: number
  /** Whether it is drawn at once, before anybody knows where it stands. */
  startsNear: boolean
  /** It stays rendered wherever it is. */
  engaged?: boolean
  /** The run that the row shows. Links to runs look for it. */
  taskId?: string | undefined
  className?: string
  children: () => ReactNode
}

/**
 * A row of a long timeline: it is drawn near to what is seen, and otherwise keeps its place. The browser holds the reading position when a
 * row above turns out higher or lower than it was thought to be.
 */
export function VirtualRow({
  id,
  scroller,
  estimate,
  startsNear,
  engaged = false,
  taskId,
  className,
  children,
}: VirtualRowProps) {
  const row = useRef<HTMLDivElement>(null)
  const [isNear, setNear] = useState(startsNear || drawn.has(id))
  useLayoutEffect(() => {
    const element = row.current
    if (!scroller || !element) return undefined
    return watchNearness(scroller, element, {
      // At once, so that its cost is known before the next one's turn.
      enter() {
        drawn.add(id)
        flushSync(() => setNear(true))
      },
      leave() {
        if (element.childElementCount === 0 || isEngaged(element)) return
        drawn.delete(id)
        setNear(false)
      },
      resize(height) {
        if (element.childElementCount > 0) rememberHeight(id, height)
      },
    })
  }, [scroller, id])
  const isMounted = isNear || engaged
  return (
    <div
      ref={row}
      id={id}
      data-thread-row=""
      data-virtual-thread-row=""
      data-virtual-thread-mounted={isMounted}
      data-run-slot-id={taskId}
      className={className}
      style={isMounted ? undefined : { height: heights.get(id) ?? estimate }}
    >
      {isMounted && children()}
    </div>
  )
}
