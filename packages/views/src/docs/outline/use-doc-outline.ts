import { useCallback, useEffect, useEffectEvent, useState, type RefObject } from 'react'
import { revealTextNode, topOfBlock } from '../../editor/layout/windowed-layout.ts'
import { readOutline, sameOutline, type OutlineHeading } from './read-outline.ts'
import { watchDom } from './watch-dom.ts'

const SCROLL_MARGIN = 24
/**
 * The distance in pixels from the top edge at which a heading becomes the current one. It must be greater than
 * `SCROLL_MARGIN`, so that this also happens after scrolling to a heading.
 */
const ACTIVE_OFFSET = 48

/**
 * Returns the headings of the editor inside `rootRef`. Pass a new `bodyKey` whenever that element contains another
 * editor.
 */
export function useDocOutline(
  rootRef: RefObject<HTMLElement | null>,
  scrollRef: RefObject<HTMLElement | null>,
  bodyKey: string,
) {
  const [headings, setHeadings] = useState<readonly OutlineHeading[]>([])
  const watch = useEffectEvent((_bodyKey: string) => {
    const root = rootRef.current
    if (!root) return undefined
    return watchDom(root, () => {
      const next = readOutline(root)
      setHeadings((held) => (sameOutline(held, next) ? held : next))
    })
  })
  useEffect(() => watch(bodyKey), [bodyKey])

  const scrollTo = useCallback(
    ({ element }: OutlineHeading) => {
      const scroller = scrollRef.current
      if (!scroller) return
      const behavior = revealTextNode(element)
      const distance = element.getBoundingClientRect().top - scroller.getBoundingClientRect().top
      scroller.scrollTo({ top: scroller.scrollTop + distance - SCROLL_MARGIN, behavior })
    },
    [scrollRef],
  )
  return { headings, scrollTo }
}

/** Returns the index of the heading that the user is currently reading. */
export function useActiveHeading(
  headings: readonly OutlineHeading[],
  scrollRef: RefObject<HTMLElement | null>,
): number {
  const [active, setActive] = useState(0)
  useEffect(() => {
    const scroller = scrollRef.current
    if (!scroller || headings.length === 0) return undefined
    const update = () => {
      const line = scroller.getBoundingClientRect().top + ACTIVE_OFFSET
      setActive(Math.max(0, lastHeadingAbove(line, headings)))
    }
    update()
    scroller.addEventListener('scroll', update, { passive: true })
    return () => scroller.removeEventListener('scroll', update)
  }, [headings, scrollRef])
  return active
}

/** Returns the index of the last heading above the line. Uses a binary search, because it runs during scrolling. */
function lastHeadingAbove(line: number, headings: readonly OutlineHeading[]): number {
  let [above, below] = [-1, headings.length]
  while (below - above > 1) {
    const middle = (above + below) >> 1
    if (topOfBlock(headings[middle]!.element) <= line) above = middle
    else below = middle
  }
  return above
}
