import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { NOTHING_DRAWN, StackWatcher, type StackWindow } from './stack-watcher.ts'
import { startsOf } from './stack-items.ts'

export interface WindowedStackProps extends StackWindow {
  /** `heightAtRush` is only set during fast scrolling: then render a simplified item of that height. */
  children: (index: number, heightAtRush?: number) => ReactNode
}

/**
 * A windowed list of items with different heights. Its scroller is the nearest ancestor with `data-tab-scroll-root`, which needs
 * `overflow-anchor: none`. The first paint already shows the right items.
 */
export function WindowedStack({ children, ...stack }: WindowedStackProps) {
  const [drawn, setDrawn] = useState(NOTHING_DRAWN)
  const { keys } = stack
  const { range, isFastScroll } = drawn
  // The range can exceed a list that has just become shorter, until the watcher runs.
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
