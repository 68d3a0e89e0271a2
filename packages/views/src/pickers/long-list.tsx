import { createContext, use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'

/** Lists with up to this many rows render all of them. */
const DRAWN_WHOLE = 40
/** Rows rendered beyond each visible edge, for the next key or wheel step. */
const OVERSCAN = 12
/** The number of rows visible when a picker opens. */
const IN_SIGHT = 10

/** Callbacks that make the long lists of a picker render their visible rows. */
export const FollowersContext = createContext<Set<() => void> | undefined>(undefined)

/** Synchronous update after a scroll by keyboard, so that the rows exist for the code that follows. */
export function followScroll(followers: ReadonlySet<() => void>): void {
  if (followers.size > 0) flushSync(() => followers.forEach((follow) => follow()))
}

interface LongListProps<Entry> {
  entries: readonly Entry[]
  /** Rows must not wrap, because the first row's height is used for all. */
  children: (entry: Entry) => ReactNode
}

/** Picker rows, windowed for lists of thousands. */
export const LongList = <Entry,>({ entries, children }: LongListProps<Entry>) =>
  entries.length <= DRAWN_WHOLE ? (
    entries.map((entry) => children(entry))
  ) : (
    <RowsInSight entries={entries}>{children}</RowsInSight>
  )

function RowsInSight<Entry>({ entries, children }: LongListProps<Entry>) {
  const box = useRef<HTMLDivElement>(null)
  const followers = use(FollowersContext)
  const [drawn, setDrawn] = useState({ top: 0, rowHeight: 32 })
  // The range can exceed a list that has just become shorter, until the effect below runs.
  const last = entries.length - IN_SIGHT
  const top = Math.max(0, Math.min(drawn.top, last))

  const follow = useEffectEvent(() => {
    const rows = box.current
    const scroller = rows?.closest('[role=listbox]')
    if (!rows || !scroller) return
    const rowHeight = (rows.firstElementChild as HTMLElement | null)?.offsetHeight || drawn.rowHeight
    const { top: rowsTop, height } = rows.getBoundingClientRect()
    // The popup's opening animation scales the results of `getBoundingClientRect()`, but not `offsetHeight`.
    const scale = height / rows.offsetHeight || 1
    const above = (scroller.getBoundingClientRect().top - rowsTop) / scale
    const next = Math.max(0, Math.min(Math.floor(above / rowHeight), last))
    if (next !== drawn.top || rowHeight !== drawn.rowHeight) setDrawn({ top: next, rowHeight })
  })

  // The number of rows above may have changed.
  useLayoutEffect(() => follow())
  useEffect(() => {
    const draw = () => follow()
    // Synchronous, to avoid an empty frame after a scroll.
    const onScroll = () => flushSync(draw)
    const scroller = box.current?.closest('[role=listbox]')
    scroller?.addEventListener('scroll', onScroll, { passive: true })
    followers?.add(draw)
    return () => {
      scroller?.removeEventListener('scroll', onScroll)
      followers?.delete(draw)
    }
  }, [followers])

  const { rowHeight } = drawn
  const from = Math.max(0, top - OVERSCAN)
  const to = Math.min(entries.length, top + IN_SIGHT + OVERSCAN)
  return (
    <div
      ref={box}
      role="presentation"
      style={{ paddingTop: from * rowHeight, paddingBottom: (entries.length - to) * rowHeight }}
    >
      {entries.slice(from, to).map((entry) => children(entry))}
    </div>
  )
}
