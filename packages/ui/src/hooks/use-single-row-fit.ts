import { useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'

const measures = new Map<Element, () => void>()

/**
 * One observer for all rows, because a board has hundreds. It is called after layout and before paint, so that an
 * outdated result is never visible.
 */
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
  /** The space between two items, in pixels. */
  gap: number
  /** The width in pixels of elements after the items, such as the number of hidden ones. */
  reserve: number
  /** Set it if the elements after the items are only shown while some items are hidden. */
  reserveOnOverflow?: boolean
}

/** The tolerance for rounding errors, because the browser rounds widths to fractions of a pixel. */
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
  /** Attach it to the visible row. */
  containerRef: RefObject<Container | null>
  /**
   * Attach it to a hidden row that always contains all items at full width, so that measurements don't depend on the
   * visible ones.
   */
  measureRef: RefObject<Mirror | null>
  fitCount: number
}

/** Measures how many items fit into a single row. */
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
