/*
 * Keeps the scale and offset at which content is shown inside a viewport element, and turns wheel,
 * pointer, keyboard and button input into new ones. The element arrives through `setViewportNode`
 * and is measured, and as soon as content and viewport both have an area, a layout effect fits the
 * content. From then on input goes through `change`, which hands the last transform and the
 * current sizes to a pure function of zoom-transform.ts. Pressed pointers are kept in a ref,
 * because the next event of a gesture needs them whether or not React has rendered in between.
 */
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import {
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
} from 'react'
import {
  centerTransform,
  clampTransform,
  computeFitScale,
  computeFitTransform,
  computeMinScale,
  distanceBetween,
  EMPTY_SIZE,
  hasArea,
  IDENTITY,
  MAX_SCALE,
  midpointOf,
  nearlyEqual,
  panBy,
  resizeTransform,
  SCALE_TOLERANCE,
  wheelZoomFactor,
  ZOOM_STEP,
  zoomByAtCenter,
  zoomToAt,
  type PixelSize,
  type Point,
  type ZoomTransform,
} from './zoom-transform.ts'

interface ZoomCanvasOptions {
  /** The original size of the content. Undefined until it is known. */
  content?: PixelSize | undefined
  /** Set it to false if the left and right arrow keys have another function outside of the canvas. */
  horizontalArrowPan?: boolean
}

/**
 * The pointer and double-click handlers must be attached to the element given to
 * `setViewportNode`. They measure positions from the event's `currentTarget`, while the sizes and
 * the wheel listener belong to that element.
 */
export interface ZoomCanvasState {
  setViewportNode: (element: HTMLElement | null) => void
  /**
   * The offset is that of the content's top left corner, so the CSS transform origin must be the
   * top left too.
   */
  transform: ZoomTransform
  zoomPercent: number
  canZoomIn: boolean
  canZoomOut: boolean
  /**
   * True while a single pointer drags, and false during a pinch.
   */
  isPanning: boolean
  /**
   * Whether to animate the last change. True after a button or key was pressed, and false during gestures, which must
   * be followed directly.
   */
  isAnimated: boolean
  zoomIn: () => void
  zoomOut: () => void
  zoomToActualSize: () => void
  fit: () => void
  handlePointerDown: (event: PointerEvent<HTMLElement>) => void
  handlePointerMove: (event: PointerEvent<HTMLElement>) => void
  handlePointerUp: (event: PointerEvent<HTMLElement>) => void
  handleKeyDown: (event: KeyboardEvent<HTMLElement>) => void
  handleDoubleClick: (event: MouseEvent<HTMLElement>) => void
}

const ARROW_STEP = 48
const ARROW_STEP_LARGE = 144

/**
 * Converts to coordinates from the element's top left corner, which is also where the offsets of a
 * transform start.
 */
const pointIn = (element: HTMLElement, { clientX, clientY }: { clientX: number; clientY: number }): Point => {
  const { left, top } = element.getBoundingClientRect()
  return { x: clientX - left, y: clientY - top }
}

interface Gesture {
  /** The last position of each pointer by its id. The first pointer comes first. */
  pointers: Map<number, Point>
  /**
   * The pointer's position and the transform when the drag began. At most one of `pan` and `pinch`
   * is set, because starting one clears the other.
   */
  pan?: { from: Point; transform: ZoomTransform } | undefined
  pinch?: { distance: number; scale: number } | undefined
}

/** Zooms and moves content with a CSS transform, so that the browser doesn't have to lay it out again. */
export function useZoomCanvas({ content = EMPTY_SIZE, horizontalArrowPan = true }: ZoomCanvasOptions): ZoomCanvasState {
  // State instead of a ref, so that attaching another element runs the measuring effect again.
  const [node, setViewportNode] = useState<HTMLElement | null>(null)
  const [viewport, setViewport] = useState(EMPTY_SIZE)
  const [{ transform, isAnimated }, setShown] = useState({ transform: IDENTITY, isAnimated: false })
  const [isPanning, setPanning] = useState(false)
  const gesture = useRef<Gesture>({ pointers: new Map() })
  const isReady = hasArea(content) && hasArea(viewport)
  // The memoized handlers read from here, so they needn't be created again whenever the transform
  // or a size changes.
  const latest = useLatest({ transform, content, viewport, isReady })

  // Computes from the last queued transform and not from the rendered one, so several events
  // before a render add up. Does nothing until both sizes are known.
  const change = useCallback(
    (next: (transform: ZoomTransform, content: PixelSize, viewport: PixelSize) => ZoomTransform, animated: boolean) => {
      const { content: size, viewport: room, isReady: canChange } = latest.current
      if (canChange) setShown((last) => ({ transform: next(last.transform, size, room), isAnimated: animated }))
    },
    [latest],
  )

  useLayoutEffect(() => {
    if (!node) return undefined
    const measure = () => {
      const next = { width: node.offsetWidth, height: node.offsetHeight }
      // Returning the old object matters, because the resizing effect below compares viewports by
      // identity.
      setViewport((last) =>
        nearlyEqual(last.width, next.width) && nearlyEqual(last.height, next.height) ? last : next,
      )
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(node)
    // Added without React, because its wheel listeners are passive and can't prevent the page from scrolling.
    const zoom = (event: WheelEvent) => {
      // Until there is something to zoom, the wheel keeps scrolling the page.
      if (!latest.current.isReady) return
      event.preventDefault()
      const anchor = pointIn(node, event)
      const factor = wheelZoomFactor(event.deltaY, event.deltaMode)
      change((last, size, room) => zoomToAt(last, last.scale * factor, anchor, size, room), false)
    }
    node.addEventListener('wheel', zoom, { passive: false })
    return () => {
      sizes.disconnect()
      node.removeEventListener('wheel', zoom)
    }
  }, [node, change, latest])

  /** The sizes of the content and viewport for which the current transform was computed. */
  const madeFor = useRef({ content: EMPTY_SIZE, viewport: EMPTY_SIZE })
  // The effect depends on the two numbers, so a caller may pass a new object of the same size at
  // each render without losing the user's zoom.
  const { width, height } = content
  useLayoutEffect(() => {
    // `madeFor` stays untouched while a size is empty. A viewport that collapses to zero and comes
    // back is therefore compared with its last usable size, and the zoom survives.
    if (!isReady) return
    const { content: lastContent, viewport: lastViewport } = madeFor.current
    const size = { width, height }
    madeFor.current = { content: size, viewport }
    // New content is fitted from scratch, even if the viewport changed as well. This also covers
    // the first run, where the last content is empty: 800 × 400 in a viewport of 400 × 400 gets
    // scale 0.5 and offset (0, 100).
    if (lastContent.width !== width || lastContent.height !== height)
      setShown({ transform: computeFitTransform(size, viewport), isAnimated: false })
    else if (lastViewport !== viewport)
      setShown((last) => ({ ...last, transform: resizeTransform(last.transform, size, lastViewport, viewport) }))
  }, [isReady, width, height, viewport])

  const actions = useMemo(() => {
    const fit = () => change((_, size, room) => computeFitTransform(size, room), true)
    // Zooming out uses the reciprocal, 0.8 for a step of 1.25, so one step in and one step out
    // cancel each other unless a limit was reached.
    const zoomBy = (factor: number) => change((last, size, room) => zoomByAtCenter(last, factor, size, room), true)
    const zoomIn = () => zoomBy(ZOOM_STEP)
    const zoomOut = () => zoomBy(1 / ZOOM_STEP)

    const startPan = (from: Point, of: ZoomTransform) => {
      gesture.current.pan = { from, transform: of }
      gesture.current.pinch = undefined
      setPanning(true)
    }

    const handlePointerDown = (event: PointerEvent<HTMLElement>) => {
      // Of a mouse's buttons only the main one drags. Other presses aren't recorded, so their
      // later moves and releases are ignored.
      if (!latest.current.isReady || (event.pointerType === 'mouse' && event.button !== 0)) return
      const { pointers } = gesture.current
      const point = pointIn(event.currentTarget, event)
      // A transition left on from a button or key would make the content lag behind the pointer.
      setShown((last) => ({ ...last, isAnimated: false }))
      pointers.set(event.pointerId, point)
      event.currentTarget.setPointerCapture(event.pointerId)
      if (pointers.size === 1) startPan(point, latest.current.transform)
      else if (pointers.size === 2) {
        // A map keeps the order of insertion, also when a position is overwritten, so a pinch of
        // two pointers compares the same pair throughout.
        const [first, second] = [...pointers.values()] as [Point, Point]
        gesture.current.pan = undefined
        gesture.current.pinch = { distance: distanceBetween(first, second), scale: latest.current.transform.scale }
        setPanning(false)
      }
    }

    const handlePointerMove = (event: PointerEvent<HTMLElement>) => {
      const { pointers, pan, pinch } = gesture.current
      if (!latest.current.isReady || !pointers.has(event.pointerId)) return
      const point = pointIn(event.currentTarget, event)
      pointers.set(event.pointerId, point)
      if (pointers.size >= 2) {
        // Two pointers that started on the same spot have no distance to divide by.
        if (!pinch || pinch.distance <= 0) return
        const [first, second] = [...pointers.values()] as [Point, Point]
        // Relative to the start of the pinch: fingers that were 100 px apart at scale 0.5 and are
        // now 200 px apart give scale 1.
        const scale = pinch.scale * (distanceBetween(first, second) / pinch.distance)
        change((last, size, room) => zoomToAt(last, scale, midpointOf(first, second), size, room), false)
      } else if (pan) {
        const { from, transform: start } = pan
        // Computed from the start of the drag instead of the last move. If the pointer goes beyond
        // the limit and returns, the content is under it again as before.
        const next = { scale: start.scale, x: start.x + point.x - from.x, y: start.y + point.y - from.y }
        change((_, size, room) => clampTransform(next, size, room), false)
      }
    }

    const handlePointerUp = ({ currentTarget, pointerId }: PointerEvent<HTMLElement>) => {
      const { pointers } = gesture.current
      // Pointers that were never recorded, such as a right mouse button, end here.
      if (!pointers.delete(pointerId)) return
      if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId)
      const [last] = pointers.values()
      // If one of two fingers is lifted, the other one continues to move the content.
      if (pointers.size === 1) startPan(last!, latest.current.transform)
      else if (pointers.size === 0) {
        gesture.current = { pointers }
        setPanning(false)
      }
    }

    // Returns to the fitted view from any other scale. At the fitted scale it zooms in on the
    // clicked point, to 100% if fitting had shrunk the content, and otherwise to 200%.
    const handleDoubleClick = (event: MouseEvent<HTMLElement>) => {
      const anchor = pointIn(event.currentTarget, event)
      change((last, size, room) => {
        const fitScale = computeFitScale(size, room)
        if (Math.abs(last.scale - fitScale) >= SCALE_TOLERANCE) return computeFitTransform(size, room)
        return zoomToAt(last, fitScale < 1 - SCALE_TOLERANCE ? 1 : 2, anchor, size, room)
      }, true)
    }

    const keys: Record<string, () => void> = { '+': zoomIn, '=': zoomIn, '-': zoomOut, _: zoomOut, '0': fit }
    // The signs are those of the content's movement: the left arrow moves it to the right, which
    // reveals what lies further left.
    const arrows: Record<string, [x: number, y: number]> = {
      ...(horizontalArrowPan && { ArrowLeft: [1, 0], ArrowRight: [-1, 0] }),
      ArrowUp: [0, 1],
      ArrowDown: [0, -1],
    }
    const handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
      const [act, arrow] = [keys[event.key], arrows[event.key]]
      // Keys without a function here keep their default action, including left and right if
      // `horizontalArrowPan` is false.
      if (!latest.current.isReady || (!act && !arrow)) return
      event.preventDefault()
      act?.()
      const step = event.shiftKey ? ARROW_STEP_LARGE : ARROW_STEP
      if (arrow) change((last, size, room) => panBy(last, arrow[0] * step, arrow[1] * step, size, room), true)
    }

    return {
      fit,
      zoomIn,
      zoomOut,
      zoomToActualSize: () =>
        change((_, size, room) => clampTransform(centerTransform(size, room, 1), size, room), true),
      handlePointerDown,
      handlePointerMove,
      handlePointerUp,
      handleDoubleClick,
      handleKeyDown,
    }
  }, [change, latest, horizontalArrowPan])

  // The tolerance keeps rounding errors from leaving a button enabled at its limit. Fitted content
  // can often still be zoomed out: at a fitted scale of 0.5 the minimum is 0.25.
  return {
    ...actions,
    setViewportNode,
    transform,
    zoomPercent: Math.round(transform.scale * 100),
    canZoomIn: transform.scale < MAX_SCALE - SCALE_TOLERANCE,
    canZoomOut: transform.scale > computeMinScale(content, viewport) + SCALE_TOLERANCE,
    isPanning,
    isAnimated,
  }
}
