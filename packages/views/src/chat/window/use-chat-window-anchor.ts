import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'

/** The minimum distance in pixels between the window and the edges of its container. */
const EDGE_MARGIN = 8
const PRESSED_ANCHOR = '[data-chat-anchor][aria-pressed=true]'
const PLACING_TRIGGERS = '[data-chat-anchor], [data-chat-anchor-trigger]'
const CHAT_BAR = '[data-slot=chat-bar]'

const pressedAnchor = () => document.querySelector<HTMLElement>(PRESSED_ANCHOR)

/**
 * Returns the distance of the window from the right edge of its container. Its left edge is aligned with that of the
 * button that opened it.
 */
export function anchoredRight(container: DOMRect, control: DOMRect | undefined, width: number): number {
  if (!control || control.width === 0) return EDGE_MARGIN
  const left = Math.min(Math.max(control.left, container.left + EDGE_MARGIN), container.right - EDGE_MARGIN - width)
  return Math.max(EDGE_MARGIN, Math.round(container.right - left - width))
}

/**
 * Returns the horizontal position of the chat window, above the button in the bottom bar that opened it. `width` is the
 * window's width after the current animation.
 */
export function useChatWindowAnchor(
  windowRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  width: number,
  isResizing = false,
): number {
  const [right, setRight] = useState(EDGE_MARGIN)
  /** The last computed position, and the id of the button to which it belongs. */
  const placed = useRef<{ right: number; anchor: string | undefined }>({ right: EDGE_MARGIN, anchor: undefined })

  const place = useEffectEvent(() => {
    const container = windowRef.current?.parentElement
    if (!container) return
    const anchor = pressedAnchor()
    const next = anchoredRight(container.getBoundingClientRect(), anchor?.getBoundingClientRect(), width)
    placed.current = { right: next, anchor: anchor?.dataset['chatAnchor'] }
    setRight(next)
  })
  /**
   * Updates the position when the bottom bar changes its size, but only if the same button is still pressed. A new chat
   * gets its own button, and the window must not move there while the user is typing.
   */
  const follow = useEffectEvent(() => {
    if (pressedAnchor()?.dataset['chatAnchor'] === placed.current.anchor) place()
  })

  useLayoutEffect(() => {
    if (!isOpen) return undefined
    place()
    let frame = 0
    const onClick = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || !target.closest(PLACING_TRIGGERS)) return
      cancelAnimationFrame(frame)
      // Waits for the next frame, because the pressed state of the buttons only changes after the click.
      frame = requestAnimationFrame(() => place())
    }
    document.addEventListener('click', onClick)
    const containerSize = new ResizeObserver(() => place())
    const container = windowRef.current?.parentElement
    if (container) containerSize.observe(container)
    const barSize = new ResizeObserver(() => follow())
    const bar = document.querySelector(CHAT_BAR)
    if (bar) barSize.observe(bar)
    return () => {
      cancelAnimationFrame(frame)
      document.removeEventListener('click', onClick)
      containerSize.disconnect()
      barSize.disconnect()
    }
  }, [isOpen, windowRef])

  const seenWidth = useRef(width)
  const keepRightEdge = useEffectEvent(() => {
    const containerWidth = windowRef.current?.parentElement?.getBoundingClientRect().width ?? 0
    const furthest = Math.round(containerWidth) - EDGE_MARGIN - width
    setRight(Math.max(EDGE_MARGIN, Math.min(placed.current.right, furthest)))
  })
  useLayoutEffect(() => {
    if (seenWidth.current === width) return
    seenWidth.current = width
    if (!isOpen) return
    if (isResizing) keepRightEdge()
    else place()
  }, [width, isOpen, isResizing])
  return right
}
