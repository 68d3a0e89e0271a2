/*
 * Compares a container's scroll position with its sizes and keeps the result as two flags,
 * refreshed on scrolling, resizing and new content.
 */
import { useEffect, useEffectEvent, useState, type RefObject } from 'react'

interface HorizontalOverflow {
  start: boolean
  end: boolean
}

/** Returns on which sides a scroll container hides content. Measures again when `content` changes. */
export function useHorizontalOverflow(ref: RefObject<HTMLElement | null>, content?: unknown): HorizontalOverflow {
  const [overflow, setOverflow] = useState<HorizontalOverflow>({ start: false, end: false })
  const watch = useEffectEvent((_content: unknown) => {
    const box = ref.current
    if (!box) return undefined
    const measure = () => {
      const start = box.scrollLeft > 1
      // The margin of one pixel absorbs fractional offsets. With a scrollWidth of 500 and a
      // clientWidth of 300, the end counts as hidden while scrollLeft is below 199.
      const end = box.scrollLeft < box.scrollWidth - box.clientWidth - 1
      setOverflow((last) => (last.start === start && last.end === end ? last : { start, end }))
    }
    measure()
    box.addEventListener('scroll', measure, { passive: true })
    const sizes = new ResizeObserver(measure)
    // The children are observed too, because the box can keep its size while they grow.
    for (const element of [box, ...box.children]) sizes.observe(element)
    return () => {
      box.removeEventListener('scroll', measure)
      sizes.disconnect()
    }
  })
  useEffect(() => watch(content), [content])
  return overflow
}
