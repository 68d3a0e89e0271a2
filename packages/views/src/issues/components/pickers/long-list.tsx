import { createContext, use, useEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'

/** Twice what a picker shows at once. */
const FIRST_ROWS = 20
/** Each time the end comes near. */
const MORE_ROWS = 60

/** Lists of a picker that are not drawn to their end yet. */
export const UnfinishedLists = createContext<Set<() => void> | undefined>(undefined)

/** Before the keyboard goes around an end of the list, the other end has to be there. */
export function finishLists(lists: Set<() => void>): void {
  if (lists.size > 0) flushSync(() => lists.forEach((finish) => finish()))
}

interface LongListProps<Entry> {
  entries: readonly Entry[]
  children: (entry: Entry) => ReactNode
}

/** Draws a long list as far as somebody looks, so that a picker with thousands of rows opens at once. */
export function LongList<Entry>({ entries, children }: LongListProps<Entry>) {
  const [drawn, setDrawn] = useState(FIRST_ROWS)
  const end = useRef<HTMLDivElement>(null)
  const unfinished = use(UnfinishedLists)
  const isFinished = drawn >= entries.length

  useEffect(() => {
    if (isFinished || !end.current) return undefined
    const finish = () => setDrawn(Infinity)
    const sight = new IntersectionObserver(
      (changes) => changes.some(({ isIntersecting }) => isIntersecting) && setDrawn(drawn + MORE_ROWS),
      { root: end.current.parentElement?.closest('[role=listbox]'), rootMargin: '300px' },
    )
    sight.observe(end.current)
    unfinished?.add(finish)
    return () => {
      sight.disconnect()
      unfinished?.delete(finish)
    }
  }, [isFinished, drawn, unfinished])

  return (
    <>
      {(isFinished ? entries : entries.slice(0, drawn)).map((entry) => children(entry))}
      {!isFinished && <div ref={end} aria-hidden className="h-px" />}
    </>
  )
}
