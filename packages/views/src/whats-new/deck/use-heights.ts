/*
 * Keeps the pixel heights of a list of elements in state. The ref callbacks collect the nodes by
 * index, and a `ResizeObserver` has them measured again when a size changes.
 */
import { useLayoutEffect, useRef, useState } from 'react'

/** Measures `count` elements. Attach `refOf(index)` to each of them. */
export function useHeights(
  count: number,
): [heights: number[], refOf: (index: number) => (node: Element | null) => void] {
  const nodes = useRef<(Element | null)[]>([])
  const [heights, setHeights] = useState<number[]>([])
  useLayoutEffect(() => {
    const measure = () => {
      const next = Array.from({ length: count }, (_, index) =>
        nodes.current[index] instanceof HTMLElement ? nodes.current[index].offsetHeight : 0,
      )
      // Returning the held array when no height differs lets React skip the render that an equal
      // but new array would cause.
      setHeights((held) => (held.length === next.length && held.every((one, n) => one === next[n]) ? held : next))
    }
    const sizes = new ResizeObserver(measure)
    for (const node of nodes.current.slice(0, count)) if (node) sizes.observe(node)
    measure()
    return () => sizes.disconnect()
  }, [count])
  return [
    heights,
    (index) => (node) => {
      nodes.current[index] = node
    },
  ]
}
