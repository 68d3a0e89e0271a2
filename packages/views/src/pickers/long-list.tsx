import { createContext, use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'

/** Shorter lists are simply drawn. */
const DRAWN_WHOLE = 40
/** Rows beyond each edge of what is seen, for the next keys and the next turn of the wheel. */
const OVERSCAN = 12
/** What a picker shows at once. */
const IN_SIGHT = 10

/** Has each long list of a picker draw the rows that are in sight now. */
export const FollowersContext = createContext<Set<() => void> | undefined>(undefined)

/** After a scroll by keyboard, so that the next line of code finds the rows. */
export function followScroll(followers: ReadonlySet<() => void>): void {
  if (followers.size > 0) flushSync(() => followers.forEach((follow) => follow()))
}

interface LongListProps<Entry> {
  entries: readonly Entry[]
  /** Each one on a single line: all rows are as high as the first. */
  children: (entry: Entry) => ReactNode
}

/** The rows of a list that may have thousands of them. */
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
  // Until the effect below has seen a list that became shorter.
  const last = entries.length - IN_SIGHT
  const top = Math.max(0, Math.min(drawn.top, last))

  const follow = useEffectEvent(() => {
    const rows = box.current
    const scroller = rows?.closest('[role=listbox]')
    if (!rows || !scroller) return
    const rowHeight = (rows.firstElementChild as HTMLElement | null)?.offsetHeight || drawn.rowHeight
    const above = scroller.getBoundingClientRect().top - rows.getBoundingClientRect().top
    const next = Math.max(0, Math.min(Math.floor(above / rowHeight), last))
    if (next !== drawn.top || rowHeight !== drawn.rowHeight) setDrawn({ top: next, rowHeight })
  })

  // The rows above may have become more or fewer.
  useLayoutEffect(() => follow())
  useEffect(() => {
    const draw = () => follow()
    // At once, or an empty frame would show between the scroll and the rows.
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
