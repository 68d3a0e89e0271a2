import { useEffect, useState, type CSSProperties, type RefObject } from 'react'

type Fade = 'none' | 'start' | 'end' | 'both'
type Axis = 'vertical' | 'horizontal'

function fadeOf(element: Element, axis: Axis): Fade {
  const [position, beyond] =
    axis === 'vertical'
      ? [element.scrollTop, element.scrollHeight - element.clientHeight]
      : [element.scrollLeft, element.scrollWidth - element.clientWidth]
  const isAtStart = position <= 1
  const isAtEnd = position >= beyond - 1
  if (beyond <= 0 || (isAtStart && isAtEnd)) return 'none'
  if (isAtStart) return 'end'
  return isAtEnd ? 'start' : 'both'
}

/**
 * Fades the edges of a scroll container if there is more content behind them. Rerenders only when an edge's state
 * changes.
 */
export function useScrollFade(
  ref: RefObject<HTMLElement | null>,
  fadeSize = 32,
  axis: Axis = 'vertical',
): CSSProperties | undefined {
  const [fade, setFade] = useState<Fade>('none')
  const [element, setElement] = useState<HTMLElement | null>(null)
  // The container may be mounted later than this component, after its content has loaded. Setting the same element
  // again doesn't rerender.
  // oxlint-disable-next-line react-hooks/exhaustive-deps
  useEffect(() => setElement(ref.current))
  useEffect(() => {
    if (!element) return undefined
    let frame = 0
    const measure = () => {
      cancelAnimationFrame(frame)
      frame = 0
      setFade(fadeOf(element, axis))
    }
    const schedule = () => {
      frame ||= requestAnimationFrame(measure)
    }
    schedule()
    const sizes = new ResizeObserver(schedule)
    const contents = new MutationObserver(schedule)
    sizes.observe(element)
    contents.observe(element, { childList: true, subtree: true })
    element.addEventListener('scroll', measure, { passive: true })
    return () => {
      cancelAnimationFrame(frame)
      sizes.disconnect()
      contents.disconnect()
      element.removeEventListener('scroll', measure)
    }
  }, [element, axis])

  if (fade === 'none') return undefined
  const start = fade === 'end' ? 'black 0%' : `transparent 0%, black ${fadeSize}px`
  const end = fade === 'start' ? 'black 100%' : `black calc(100% - ${fadeSize}px), transparent 100%`
  const mask = `linear-gradient(to ${axis === 'vertical' ? 'bottom' : 'right'}, ${start}, ${end})`
  return { maskImage: mask, WebkitMaskImage: mask }
}
