import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import {
  computeFitScale,
  MAX_SCALE,
  SCALE_TOLERANCE,
  stepScale,
  ZOOM_STEP,
  type PixelSize,
  type Point,
} from './zoom-transform.ts'

interface InlineZoomOptions {
  /** The original size of the content. Undefined until it is known. */
  content: PixelSize | undefined
  maxHeight: number
  scrollRef: RefObject<HTMLElement | null>
}

export interface InlineZoomState {
  scale: number
  /** The size of the zoomed content in whole pixels. */
  size: PixelSize
  fitted: boolean
  zoomPercent: number
  canZoomIn: boolean
  canZoomOut: boolean
  zoomIn: () => void
  zoomOut: () => void
  fit: () => void
}

/**
 * Zooms content in a scroll container by changing its size instead of scaling it. The browser then redraws it at each
 * step, so that diagrams stay sharp.
 */
export function useInlineZoom({ content, maxHeight, scrollRef }: InlineZoomOptions): InlineZoomState {
  const [available, setAvailable] = useState(0)
  const key = content && `${content.width} ${content.height}`
  /** The scale that the user has selected for this content. If it is undefined, the content fits into the container. */
  const [chosen, setChosen] = useState<{ of: string | undefined; scale: number | undefined }>({
    of: key,
    scale: undefined,
  })
  /** The point of the content that stays in the centre when the scale changes. */
  const anchor = useRef<Point>(undefined)

  const hasContent = content !== undefined
  const watch = useEffectEvent((_hasContent: boolean) => {
    const box = scrollRef.current
    if (!box) return undefined
    const measure = () => {
      if (box.offsetWidth > 0) setAvailable(box.offsetWidth)
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(box)
    return () => sizes.disconnect()
  })
  // The container is rendered together with its content, so it can't be measured before.
  useLayoutEffect(() => watch(hasContent), [hasContent])

  const natural = content ?? { width: 1, height: 1 }
  const fitScale = computeFitScale(natural, { width: available || natural.width, height: maxHeight })
  const effective = (scale: number | undefined) => (scale === undefined ? fitScale : Math.max(fitScale, scale))
  const scale = effective(chosen.of === key ? chosen.scale : undefined)
  const size = {
    width: Math.max(1, Math.floor(natural.width * scale)),
    height: Math.max(1, Math.floor(natural.height * scale)),
  }
  const fitted = scale <= fitScale + SCALE_TOLERANCE

  const zoomTo = (target: number | undefined) => {
    const box = scrollRef.current
    if (box && Math.abs(effective(target) - scale) > SCALE_TOLERANCE / 2) {
      const margin = Math.max(0, (box.clientWidth - size.width) / 2)
      anchor.current = {
        x: (box.scrollLeft + box.clientWidth / 2 - margin) / scale,
        y: (box.scrollTop + box.clientHeight / 2) / scale,
      }
    }
    setChosen({ of: key, scale: target })
  }
  useLayoutEffect(() => {
    const [box, point] = [scrollRef.current, anchor.current]
    anchor.current = undefined
    if (!box || !point) return
    const margin = Math.max(0, (box.clientWidth - size.width) / 2)
    box.scrollLeft = point.x * scale + margin - box.clientWidth / 2
    box.scrollTop = point.y * scale - box.clientHeight / 2
  }, [scrollRef, scale, size.width])

  return {
    scale,
    size,
    fitted,
    zoomPercent: Math.round(scale * 100),
    canZoomIn: scale < MAX_SCALE - SCALE_TOLERANCE,
    canZoomOut: !fitted,
    zoomIn: () => zoomTo(Math.min(MAX_SCALE, stepScale(scale, ZOOM_STEP))),
    zoomOut: () => {
      const next = stepScale(scale, 1 / ZOOM_STEP)
      zoomTo(next <= fitScale + SCALE_TOLERANCE ? undefined : next)
    },
    fit: () => zoomTo(undefined),
  }
}
