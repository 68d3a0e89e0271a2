import { startTransition, useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'

interface Range {
  from: number
  /** The first that is not in it. */
  to: number
}

/**
 * Which of a board's columns are seen, or are at most one screen away. Empty for as long as nothing has been measured, which is over
 * before the page is painted.
 */
export function useNearColumns(scroller: RefObject<HTMLElement | null>, count: number): Range {
  const [near, setNear] = useState<Range>({ from: 0, to: 0 })

  const look = useEffectEvent((element: HTMLElement, pitch: number, last: number) => {
    const { scrollLeft: left, clientWidth: width } = element
    const between = (start: number, end: number): Range => ({
      from: Math.max(0, Math.floor(start / pitch)),
      to: Math.min(last, Math.ceil(end / pitch)),
    })
    const next = between(left - width, left + width * 2)
    if (next.from === near.from && next.to === near.to) return
    const seen = between(left, left + width)
    if (seen.from < near.from || seen.to > near.to) setNear(next)
    // Nobody sees these columns yet, so that scrolling goes first.
    else startTransition(() => setNear(next))
  })

  useLayoutEffect(() => {
    const element = scroller.current
    const [first, second] = element?.querySelectorAll<HTMLElement>('[data-qv=board-column]') ?? []
    if (!element || !first) return undefined
    const pitch = second ? second.offsetLeft - first.offsetLeft : first.offsetWidth
    const lookAgain = () => look(element, pitch, count)
    lookAgain()
    element.addEventListener('scroll', lookAgain, { passive: true })
    const sizes = new ResizeObserver(lookAgain)
    sizes.observe(element)
    return () => {
      element.removeEventListener('scroll', lookAgain)
      sizes.disconnect()
    }
  }, [scroller, count])
  return near
}
