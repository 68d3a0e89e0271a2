import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import type { Range, WindowedRange } from '../use-windowed-range.ts'
import { windowAt } from '../window-at.ts'
import { startsOf, type StackItems } from './stack-items.ts'
import { watchScroller, type Sight, type Watcher } from './watch-scroller.ts'

export interface WindowedStackProps extends StackItems {
  /** How far beyond the edges of its scroller items are drawn, in pixels. They follow those that can be seen. */
  margin: number
  /** Others stand beside it in the same scroller, which can't be moved to make up for what one of them gains. */
  isOneOfSeveral?: boolean
  /** At a rush nobody reads an item: it is to be drawn cheaply, and as high as it is said. */
  children: (index: number, heightAtRush?: number) => ReactNode
}

const nothing: WindowedRange = { range: [0, 0], isRushing: false }

/**
 * Items of different heights, of which only those are drawn that are in or near the sight of the scroller around them: the nearest with
 * `data-tab-scroll-root`, which is to have `overflow-anchor: none`. What the page first paints is right already.
 */
export function WindowedStack({ children, ...stack }: WindowedStackProps) {
  const element = useRef<HTMLDivElement>(null)
  const [drawn, setDrawn] = useState(nothing)
  const { range, isRushing } = drawn
  const { keys } = stack
  const [from, to] = [Math.min(range[0], keys.length), Math.min(range[1], keys.length)]

  const shown = useRef<Shown>({ ...stack, ...nothing })
  const look = useRef(() => {})
  useLayoutEffect(() => {
    const own = element.current!
    const scroller = own.closest<HTMLElement>('[data-tab-scroll-root]')!
    const watch = watchScroller(
      scroller,
      own,
      watchStack(own, () => shown.current, setDrawn),
    )
    look.current = watch.look
    return watch.stop
  }, [])
  useLayoutEffect(() => {
    shown.current = { ...stack, range: [from, to], isRushing }
    look.current()
  })

  const starts = startsOf(stack)
  return (
    <div ref={element} style={{ paddingTop: starts[from], paddingBottom: starts.at(-1)! - starts[to]! }}>
      {keys.slice(from, to).map((key, place) => {
        const index = from + place
        return (
          <div key={key} className="flow-root">
            {children(index, isRushing ? starts[index + 1]! - starts[index]! : undefined)}
          </div>
        )
      })}
    </div>
  )
}

type Shown = Omit<WindowedStackProps, 'children'> & WindowedRange

function watchStack(element: HTMLElement, shown: () => Shown, setDrawn: (drawn: WindowedRange) => void): Watcher {
  let wanted = nothing
  return {
    measure({ top }) {
      const { keys, heights, estimate, range, isRushing, isOneOfSeveral } = shown()
      if (isRushing) return 0
      let grown = 0
      for (const [place, item] of [...element.children].entries()) {
        const [index, box] = [range[0] + place, item.getBoundingClientRect()]
        const assumed = heights.get(keys[index]!) ?? estimate(index)
        if (!isOneOfSeveral && box.top - grown + assumed <= top) grown += box.height - assumed
        heights.set(keys[index]!, box.height)
      }
      return grown
    },
    plan(sight) {
      const { next, isUrgent } = nextDrawn(shown(), element.getBoundingClientRect(), sight)
      if (isSame(next, wanted) && (!isUrgent || isSame(next, shown()))) return undefined
      wanted = next
      return { isUrgent, draw: () => setDrawn(wanted) }
    },
  }
}

const isSame = (one: WindowedRange, other: WindowedRange) =>
  one.range[0] === other.range[0] && one.range[1] === other.range[1] && one.isRushing === other.isRushing

function nextDrawn(shown: Shown, box: DOMRect, { top, bottom, isRushing }: Sight) {
  const starts = startsOf(shown)
  const within = (margin: number): Range => {
    const [start, end] = [top - box.top - margin, bottom - box.top + margin]
    if (end <= 0 || start >= starts.at(-1)!) return nothing.range
    const [from, to] = windowAt(starts, start, end, 0)
    return [shown.isOneOfSeveral && !isRushing ? firstUnmeasured(shown, from) : from, to]
  }
  const seen = box.right > 0 && box.left < innerWidth ? within(0) : nothing.range
  if (isRushing) return { next: { range: seen, isRushing }, isUrgent: true }

  const [from, to] = shown.range
  const isFarAside = shown.isOneOfSeveral && (box.right < -box.width || box.left > innerWidth + box.width)
  const near = isFarAside ? nothing.range : within(shown.margin)
  const isCovered = seen[0] === seen[1] || (from <= seen[0] && seen[1] <= to)
  if (isCovered) return { next: { range: near, isRushing }, isUrgent: false }
  // What is missing, and of the rest what is there already.
  const isApart = shown.isRushing || to < seen[0] || from > seen[1] || from === to
  const range: Range = isApart
    ? seen
    : [Math.min(seen[0], Math.max(from, near[0])), Math.max(seen[1], Math.min(to, near[1]))]
  return { next: { range, isRushing }, isUrgent: true }
}

/** Of a page of them. */
const MOST_UNMEASURED = 50

/** Items that somebody has leapt over are drawn once: measured on the way back up, each would push those below it. */
function firstUnmeasured({ keys, heights }: StackItems, from: number): number {
  let first = from
  while (first > 0 && from - first < MOST_UNMEASURED && !heights.has(keys[first - 1]!)) first -= 1
  return from - first < MOST_UNMEASURED ? first : from
}
