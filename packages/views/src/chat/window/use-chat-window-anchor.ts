import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'

/** Between the window and the edges of its container. */
const EDGE_MARGIN = 8
const PRESSED_ANCHOR = '[data-chat-anchor][aria-pressed=true]'
const PLACING_TRIGGERS = '[data-chat-anchor], [data-chat-anchor-trigger]'
const CHAT_BAR = '[data-slot=chat-bar]'

const pressedAnchor = () => document.querySelector<HTMLElement>(PRESSED_ANCHOR)

/** The offset from the container's right edge at which the window's left edge meets that of its control. */
export function anchoredRight(container: DOMRect, control: DOMRect | undefined, width: number): number {
  if (!control || control.width === 0) return EDGE_MARGIN
  const left = Math.min(Math.max(control.left, container.left + EDGE_MARGIN), container.right - EDGE_MARGIN - width)
  return Math.max(EDGE_MARGIN, Math.round(container.right - left - width))
}

/** Where the floating window stands: above the control in the bottom bar that opened it. `width` is the one that it moves to. */
export function useChatWindowAnchor(
  windowRef: RefObject<HTMLElement | null>,
  isOpen: boolean,
  width: number,
  isResizing = false,
): number {
  const [right, setRight] = useState(EDGE_MARGIN)
  /** The last placement, and above which control it was. */
  const placed = useRef<{ right: number; anchor: string | undefined }>({ right: EDGE_MARGIN, anchor: undefined })

  const place = useEffectEvent(() => {
    const container = windowRef.current?.parentElement
    if (!container) return
    const anchor = pressedAnchor()
    const next = anchoredRight(container.getBoundingClientRect(), anchor?.getBoundingClientRect(), width)
    placed.current = { right: next, anchor: anchor?.dataset['chatAnchor'] }
    setRight(next)
  })
  /** Another control can become pressed without a click, when a new chat gets its chip. The window must not move under the person's hands. */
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
      // Until then the pressed state has settled.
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
