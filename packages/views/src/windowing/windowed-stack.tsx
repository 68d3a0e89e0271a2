import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { NOTHING_DRAWN, StackWatcher, type StackWindow } from './stack-watcher.ts'
import { startsOf } from './stack-items.ts'

export interface WindowedStackProps extends StackWindow {
  /** At a rush nobody reads an item: it may be drawn cheaply, as high as it is said. */
  children: (index: number, heightAtRush?: number) => ReactNode
}

/**
 * Items of different heights, of which only those are drawn that are in or near the sight of the scroller around them: the nearest with
 * `data-tab-scroll-root`, which is to have `overflow-anchor: none`. What the page first paints is right already.
 */
export function WindowedStack({ children, ...stack }: WindowedStackProps) {
  const [drawn, setDrawn] = useState(NOTHING_DRAWN)
  const { keys } = stack
  const { range, isFastScroll } = drawn
  // Until the watcher has seen that there are fewer.
  const [from, to] = [Math.min(range[0], keys.length), Math.min(range[1], keys.length)]

  const element = useRef<HTMLDivElement>(null)
  const watcher = useRef<StackWatcher>(null)
  useLayoutEffect(() => {
    const made = new StackWatcher(element.current!, setDrawn)
    watcher.current = made
    return made.stop
  }, [])
  useLayoutEffect(() => watcher.current!.follow({ ...stack, range: [from, to], isFastScroll }))

  const starts = startsOf(stack)
  return (
    <div ref={element} style={{ paddingTop: starts[from], paddingBottom: starts[keys.length]! - starts[to]! }}>
      {keys.slice(from, to).map((key, place) => {
        const index = from + place
        return (
          <div key={key} className="flow-root">
            {children(index, isFastScroll ? starts[index + 1]! - starts[index]! : undefined)}
          </div>
        )
      })}
    </div>
  )
}
