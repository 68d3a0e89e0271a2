import { autoUpdate, computePosition, flip, hide, offset, shift, type Placement } from '@floating-ui/dom'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

/** The attribute of each bubble, with the key of its draft. */
export const ANNOTATION_OVERLAY = 'data-reply-annotation-overlay'

interface CommentSelectionBubbleProps {
  /** The annotated passage. */
  range: Range
  /** The element that contains the passage. */
  source: HTMLElement
  /** The key of the draft. */
  owner: string
  /** All annotated passages of the source. If given, the bubble is a marker beside the text. */
  markerRanges?: readonly Range[]
  markerZIndex?: number
  onPositioned?: (() => void) | undefined
  /** Keeps its last position while the passage is not in the document. */
  keepVisibleWhenDetached?: boolean
  children: ReactNode
}

const EDGE_PX = 8
const MARKER_GAP_PX = 4
const MARKER_STEP_PX = 28

/** Places each marker at the height of its passage, or below the previous marker if they would overlap. */
export function stackMarkers(tops: readonly number[]): number[] {
  const placed: number[] = []
  const order = tops.map((top, at) => ({ top, at })).toSorted((one, other) => one.top - other.top || one.at - other.at)
  let lowest = -Infinity
  for (const { top, at } of order) {
    lowest = Math.max(top, lowest + MARKER_STEP_PX)
    placed[at] = lowest
  }
  return placed
}

/** Floats beside a passage, without changing the text. */
export function CommentSelectionBubble(props: CommentSelectionBubbleProps) {
  const { owner, markerRanges, markerZIndex = 20, children } = props
  const bubble = useRef<HTMLDivElement>(null)
  const latest = useLatest(props)
  const isMarker = markerRanges !== undefined

  useLayoutEffect(() => {
    const element = bubble.current
    if (!element) return undefined
    const hidden = isMarker ? 'translateX(-4px) scale(0.96)' : 'translateY(4px) scale(0.96)'
    const passage = {
      getBoundingClientRect: () => latest.current.range.getBoundingClientRect(),
      get contextElement() {
        return latest.current.source
      },
    }
    let isVisible = false
    let run = 0
    const setVisible = (next: boolean) => {
      if (next === isVisible) return
      isVisible = next
      element.style.visibility = next ? 'visible' : 'hidden'
      if (next && !prefersReducedMotion())
        element.firstElementChild?.animate([{ opacity: 0, transform: hidden }, {}], {
          duration: UI_MOTION_DURATION.fast * 1000,
          easing: UI_EASE_OUT_CSS,
        })
    }

    const place = async () => {
      run += 1
      const started = run
      const { range, source, markerRanges: marks } = latest.current
      const isAttached = source.isConnected && range.startContainer.isConnected
      if (!isAttached) {
        if (!latest.current.keepVisibleWhenDetached) setVisible(false)
        return
      }
      const box = range.getBoundingClientRect()
      if (box.width === 0 && box.height === 0) {
        setVisible(false)
        return
      }
      const reference = marks
        ? {
            contextElement: source,
            getBoundingClientRect() {
              const tops = stackMarkers(marks.map((one) => one.getBoundingClientRect().top))
              const top = tops[marks.indexOf(range)] ?? box.top
              return new DOMRect(source.getBoundingClientRect().right, top, 0, 0)
            },
          }
        : passage
      const placement: Placement = marks ? 'right-start' : 'top'
      const position = await computePosition(reference, element, {
        strategy: 'fixed',
        placement,
        middleware: [
          offset(marks ? MARKER_GAP_PX : EDGE_PX),
          ...(marks ? [] : [flip({ padding: EDGE_PX })]),
          shift({ padding: EDGE_PX, mainAxis: true }),
        ],
      })
      // Hide the marker when its passage is hidden. The marker itself can be displaced from the passage, so its own
      // position doesn't count.
      const sight = await computePosition(passage, element, { strategy: 'fixed', middleware: [hide()] })
      if (started !== run) return
      element.style.left = `${position.x}px`
      element.style.top = `${position.y}px`
      const isInSight = !sight.middlewareData.hide?.referenceHidden
      setVisible(isInSight)
      if (isInSight) latest.current.onPositioned?.()
    }
    const stop = autoUpdate(passage, element, () => void place(), { animationFrame: true })
    return () => {
      stop()
      run += 1
      if (!isVisible || prefersReducedMotion()) return
      // React removes the element immediately, so a clone plays the exit animation.
      const ghost = element.cloneNode(true) as HTMLElement
      ghost.inert = true
      ghost.ariaHidden = 'true'
      ghost.style.pointerEvents = 'none'
      ghost.removeAttribute(ANNOTATION_OVERLAY)
      document.body.append(ghost)
      const fade = ghost.animate([{}, { opacity: 0, transform: hidden }], {
        duration: UI_MOTION_DURATION.micro * 1000,
        easing: 'cubic-bezier(0.4, 0, 1, 1)',
      })
      fade.addEventListener('finish', () => ghost.remove())
      fade.addEventListener('cancel', () => ghost.remove())
    }
  }, [isMarker, latest])

  return createPortal(
    <div
      ref={bubble}
      {...{ [ANNOTATION_OVERLAY]: owner, [OVERLAY_OWNER]: owner }}
      style={{ position: 'fixed', left: 0, top: 0, visibility: 'hidden', zIndex: isMarker ? markerZIndex : 50 }}
    >
      {children}
    </div>,
    document.body,
  )
}
