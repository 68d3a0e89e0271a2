import { useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'

const measures = new Map<Element, () => void>()

/** One observer for all rows: a board shows hundreds. It reports after layout and before paint, so a new fit is never seen late. */
let observer: ResizeObserver | undefined
const sizes = () =>
  (observer ??= new ResizeObserver((entries) => {
    const changed = new Set(entries.map(({ target }) => measures.get(target)))
    flushSync(() => changed.forEach((measure) => measure?.()))
  }))

function onResize(elements: readonly Element[], measure: () => void): () => void {
  for (const element of elements) {
    measures.set(element, measure)
    sizes().observe(element)
  }
  return () => {
    for (const element of elements) {
      measures.delete(element)
      sizes().unobserve(element)
    }
  }
}

export interface SingleRowFitOptions {
  count: number
  /** Pixels between items. */
  gap: number
  /** Pixels for what follows the items, such as a count. */
  reserve: number
  /** What follows is there only when an item is left out. */
  reserveOnOverflow?: boolean
}

/** Layout rounds widths to a fraction of a pixel, and their sum must still equal the room that they asked for. */
const ROUNDING = 0.25

export function fittingItems(
  widths: readonly number[],
  available: number,
  { gap, reserve, reserveOnOverflow = false }: Omit<SingleRowFitOptions, 'count'>,
): number {
  const room = available + ROUNDING
  const natural = widths.reduce((sum, width) => sum + width, 0) + gap * Math.max(0, widths.length - 1)
  if (reserveOnOverflow && natural <= room) return widths.length
  let used = 0
  for (const [at, width] of widths.entries()) {
    const next = used + (at > 0 ? gap : 0) + width
    if (next + gap + reserve > room) return at
    used = next
  }
  return widths.length
}

interface SingleRowFit<Container extends HTMLElement, Mirror extends HTMLElement> {
  /** The row that is seen. */
  containerRef: RefObject<Container | null>
  /** A hidden row that always has all items at their full width, so that what is shown never decides what is measured. */
  measureRef: RefObject<Mirror | null>
  fitCount: number
}

/** How many items of a single row fit into it. */
export function useSingleRowFit<Container extends HTMLElement, Mirror extends HTMLElement>({
  count,
  gap,
  reserve,
  reserveOnOverflow = false,
}: SingleRowFitOptions): SingleRowFit<Container, Mirror> {
  const containerRef = useRef<Container>(null)
  const measureRef = useRef<Mirror>(null)
  const [fitCount, setFitCount] = useState(count)
  useLayoutEffect(() => {
    const [container, mirror] = [containerRef.current, measureRef.current]
    if (!container || !mirror) return undefined
    return onResize([container, mirror], () => {
      const widths = Array.from(mirror.children, (item) => item.getBoundingClientRect().width)
      setFitCount(fittingItems(widths, container.getBoundingClientRect().width, { gap, reserve, reserveOnOverflow }))
    })
  }, [gap, reserve, reserveOnOverflow])
  return { containerRef, measureRef, fitCount: Math.min(fitCount, count) }
}
