import { isSameSet } from '@quorvel/core/lib/is-same-set.ts'
import { onceAFrame } from '@quorvel/core/lib/once-a-frame.ts'
import { useEffect, useState } from 'react'

const none: ReadonlySet<string> = new Set()

/** The ids of those elements that are in the viewport. */
export function useVisibleAnchorIds(anchorIds: readonly string[], scroller: HTMLElement | null): ReadonlySet<string> {
  const [visible, setVisible] = useState(none)
  // A string, because the array is a new one after every timeline event and would restart the effect.
  const key = anchorIds.join(' ')
  useEffect(() => {
    if (!scroller) return undefined
    const ids = key.split(' ')
    const observed = new Map<string, Element>()
    const inView = new Set<string>()
    const publish = () => setVisible((held) => (isSameSet(held, inView) ? held : new Set(inView)))
    const intersections = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries)
          if (isIntersecting) inView.add(target.id)
          else inView.delete(target.id)
        publish()
      },
      { root: scroller },
    )
    const observeMounted = () => {
      for (const id of ids) {
        const [before, now] = [observed.get(id), document.getElementById(id)]
        if (before === (now ?? undefined)) continue
        if (before) intersections.unobserve(before)
        if (now) {
          observed.set(id, now)
          intersections.observe(now)
        } else {
          observed.delete(id)
          inView.delete(id)
          publish()
        }
      }
    }
    observeMounted()
    // Replies mount and unmount with their thread while the page scrolls.
    const soon = onceAFrame(observeMounted)
    const mounts = new MutationObserver(soon.ask)
    mounts.observe(scroller, { childList: true, subtree: true })
    return () => {
      soon.cancel()
      mounts.disconnect()
      intersections.disconnect()
    }
  }, [key, scroller])
  return visible
}
