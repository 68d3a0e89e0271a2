import { isSameSet } from '@quorvel/core/lib/is-same-set.ts'
import { useEffect, useState } from 'react'

const none: ReadonlySet<string> = new Set()

/** The ids of those elements that are in the viewport. Measured at most once per frame. */
export function useVisibleAnchorIds(anchorIds: readonly string[], scroller: HTMLElement | null): ReadonlySet<string> {
  const [visible, setVisible] = useState(none)
  // A string, because the array is a new one after every timeline event and would restart the effect.
  const key = anchorIds.join(' ')
  useEffect(() => {
    if (!scroller) return undefined
    const ids = key.split(' ')
    let [frame, timer] = [0, 0]
    const measure = () => {
      timer = 0
      const { top, bottom } = scroller.getBoundingClientRect()
      const next = new Set(
        ids.filter((id) => {
          const box = document.getElementById(id)?.getBoundingClientRect()
          return box && box.bottom > top && box.top < bottom
        }),
      )
      setVisible((held) => (isSameSet(held, next) ? held : next))
    }
    const measureSoon = () => {
      frame ||= requestAnimationFrame(() => {
        frame = 0
        // After the frame has rendered, measuring doesn't force a layout.
        timer ||= window.setTimeout(measure)
      })
    }
    measure()
    scroller.addEventListener('scroll', measureSoon, { passive: true })
    const sizes = new ResizeObserver(measureSoon)
    sizes.observe(scroller)
    if (scroller.firstElementChild) sizes.observe(scroller.firstElementChild)
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
      scroller.removeEventListener('scroll', measureSoon)
      sizes.disconnect()
    }
  }, [key, scroller])
  return visible
}
