/*
 * Calculates the size of the chat window from the stored size and the space in its container, and
 * changes the stored size when the user drags a handle or toggles the expanded state. A drag
 * writes to the store on each move, and the new size comes back through the selectors as the next
 * render. The container is observed for as long as the window is mounted, so the limits follow its
 * size.
 */
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { followPointer } from '@quorvel/ui/drag/follow-pointer.ts'
import { useCallback, useEffect, useLayoutEffect, useRef, useState, type PointerEvent, type RefObject } from 'react'

/**
 * The minimum size in pixels, which is also the size the window gets when it is shrunk with the
 * toggle.
 */
const MIN_WIDTH = 360
const MIN_HEIGHT = 480
/** The maximum size of the window, relative to its container. */
const MAX_RATIO = 0.92
/**
 * Used until the container has been measured. `boundsReady` tells callers when the limits are
 * real.
 */
const FALLBACK_MAX = { width: 800, height: 700 }

export type ResizeDirection = 'left' | 'top' | 'corner'

interface Size {
  width: number
  height: number
}

const cursors: Record<ResizeDirection, string> = { left: 'col-resize', top: 'row-resize', corner: 'nw-resize' }

/**
 * Limits the size of the window. The maximum has priority over the minimum, so that the window also fits into a very
 * small container.
 */
const within = (size: Size, max: Size): Size => ({
  width: Math.min(max.width, Math.max(MIN_WIDTH, size.width)),
  height: Math.min(max.height, Math.max(MIN_HEIGHT, size.height)),
})

/** Returns the size of the floating chat window. It is the stored size, limited by the size of the container. */
export function useChatResize(windowRef: RefObject<HTMLElement | null>) {
  const width = useChatStore((state) => state.chatWidth)
  const height = useChatStore((state) => state.chatHeight)
  const isExpanded = useChatStore((state) => state.isExpanded)
  const setChatSize = useChatStore((state) => state.setChatSize)
  const setExpanded = useChatStore((state) => state.setExpanded)
  const [max, setMax] = useState(FALLBACK_MAX)
  const [boundsReady, setBoundsReady] = useState(false)
  // Holds the same value as `max`, but can be read by callbacks from an earlier render. A drag in
  // progress needs this if the container is resized meanwhile.
  const latestMax = useRef(max)

  // A layout effect, so that the first measurement is applied before the browser paints.
  useLayoutEffect(() => {
    const container = windowRef.current?.parentElement
    if (!container) return undefined
    const measure = () => {
      // A hidden container has no size, so the last known one is kept.
      if (container.clientWidth === 0 || container.clientHeight === 0) return
      // A container of 1000 by 800 pixels gives a maximum of 920 by 736.
      const next = {
        width: Math.floor(container.clientWidth * MAX_RATIO),
        height: Math.floor(container.clientHeight * MAX_RATIO),
      }
      // Must come before the comparison. Limits that happen to equal the fallback would otherwise
      // return early and leave the window waiting.
      setBoundsReady(true)
      if (next.width === latestMax.current.width && next.height === latestMax.current.height) return
      latestMax.current = next
      setMax(next)
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(container)
    return () => sizes.disconnect()
  }, [windowRef])

  // In a container 380 pixels wide the maximum is 349, so the width is 349 although the minimum is
  // 360.
  const { width: renderWidth, height: renderHeight } = isExpanded ? max : within({ width, height }, max)
  const isAtMax = renderWidth >= max.width && renderHeight >= max.height
  // A window dragged to the maximum counts as expanded here, so the click shrinks it. It gets the
  // minimum size, not the one it had before.
  const toggleExpand = useCallback(() => {
    if (isExpanded || isAtMax) setChatSize(MIN_WIDTH, MIN_HEIGHT)
    else setExpanded(true)
  }, [isExpanded, isAtMax, setChatSize, setExpanded])

  const [isDragging, setDragging] = useState(false)
  // Ends the drag in progress, and is undefined if there is none.
  const endDrag = useRef<() => void>(undefined)
  // If the window is unmounted during a drag, this restores the cursor and the text selection of
  // the whole document.
  useEffect(() => () => endDrag.current?.(), [])
  const startDrag = useCallback(
    (event: PointerEvent<HTMLElement>, direction: ResizeDirection) => {
      event.preventDefault()
      // A second press ends the earlier drag before it starts its own, so two drags can't write
      // sizes in turn.
      endDrag.current?.()
      event.currentTarget.setPointerCapture(event.pointerId)
      // The start position and the size at the press are kept for the whole drag. The window grows
      // to the left and upwards, so the distance is subtracted: from a width of 400, moving from x
      // 900 to 850 gives 400 - (-50) = 450.
      const { clientX: startX, clientY: startY } = event
      const { style } = document.documentElement
      const stops = new AbortController()
      endDrag.current = () => {
        // Cleared first, so that a later call through `endDrag.current?.()` does nothing.
        endDrag.current = undefined
        stops.abort()
        style.cursor = style.userSelect = ''
        setDragging(false)
      }
      style.cursor = cursors[direction]
      style.userSelect = 'none'
      setDragging(true)
      const end = () => endDrag.current?.()
      followPointer(event.nativeEvent, stops.signal, {
        move({ clientX, clientY }) {
          const dragged = {
            width: direction === 'top' ? renderWidth : renderWidth - (clientX - startX),
            height: direction === 'left' ? renderHeight : renderHeight - (clientY - startY),
          }
          // The limited size is stored, not the dragged one, so the stored size can't grow past
          // the container during a drag.
          const next = within(dragged, latestMax.current)
          setChatSize(next.width, next.height)
        },
        drop: end,
        cancel: end,
      })
    },
    [renderWidth, renderHeight, setChatSize],
  )
  return { renderWidth, renderHeight, isAtMax, boundsReady, isDragging, toggleExpand, startDrag }
}
