import { useEffect, useRef, type PointerEvent, type RefObject } from 'react'

/** The same distance as for dragging cards. */
export const PAN_ACTIVATION_DISTANCE = 5

export const INTERACTIVE_SELECTOR = [
  '[data-board-card]',
  '[data-no-board-pan]',
  'a',
  'button',
  'input',
  'textarea',
  'select',
  'option',
  'label',
  'summary',
  ...['button', 'link', 'menuitem', 'option', 'checkbox', 'radio', 'tab', 'switch'].map((role) => `[role=${role}]`),
  "[contenteditable='true']",
].join()

interface Pan {
  pointerId: number
  from: number
  last: number
  isActive: boolean
  end: () => void
}

type Handler = (event: PointerEvent<HTMLElement>) => void

export interface BoardDragPan<T extends HTMLElement> {
  scrollerRef: RefObject<T | null>
  panHandlers: Record<
    'onPointerDown' | 'onPointerMove' | 'onPointerUp' | 'onPointerCancel' | 'onLostPointerCapture',
    Handler
  >
}

/** Scrolls a board sideways by dragging its empty space with the mouse. */
export function useBoardDragPan<T extends HTMLElement>(): BoardDragPan<T> {
  const scrollerRef = useRef<T>(null)
  const pan = useRef<Pan>(null)
  useEffect(() => () => pan.current?.end(), [])

  const end: Handler = ({ pointerId }) => {
    if (pan.current?.pointerId === pointerId) pan.current.end()
  }
  const start: Handler = (event) => {
    const scroller = scrollerRef.current
    const { target, pointerId, clientX } = event
    if (!scroller || event.pointerType !== 'mouse' || event.button !== 0) return
    // React events from the cards' popups also arrive here, although they render elsewhere in the page.
    if (!(target instanceof Element) || !scroller.contains(target) || target.closest(INTERACTIVE_SELECTOR)) return
    pan.current?.end()
    pan.current = {
      pointerId,
      from: clientX,
      last: clientX,
      isActive: false,
      end: holdPointer(scroller, pointerId, () => (pan.current = null)),
    }
  }
  const move: Handler = (event) => {
    const [held, scroller] = [pan.current, scrollerRef.current]
    if (!held || !scroller || held.pointerId !== event.pointerId) return
    // The mouse button was released outside the window.
    if ((event.buttons & 1) === 0) held.end()
    held.isActive ||= Math.abs(event.clientX - held.from) >= PAN_ACTIVATION_DISTANCE
    if (pan.current !== held || !held.isActive) return
    scroller.style.cursor = 'grabbing'
    // The browser limits the value at both ends.
    scroller.scrollLeft -= event.clientX - held.last
    held.last = event.clientX
    event.preventDefault()
  }
  return {
    scrollerRef,
    panHandlers: {
      onPointerDown: start,
      onPointerMove: move,
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture: end,
    },
  }
}

/** Captures the pointer, so that panning doesn't select text or drag anything. */
function holdPointer(scroller: HTMLElement, pointerId: number, onEnd: () => void): () => void {
  const listeners = new AbortController()
  const end = () => {
    if (listeners.signal.aborted) return
    listeners.abort()
    onEnd()
    scroller.style.userSelect = ''
    scroller.style.cursor = ''
    if (scroller.hasPointerCapture(pointerId)) scroller.releasePointerCapture(pointerId)
  }
  const { signal } = listeners
  for (const type of ['selectstart', 'dragstart'])
    scroller.addEventListener(type, (event) => event.preventDefault(), { signal })
  addEventListener('blur', end, { signal })
  scroller.style.userSelect = 'none'
  scroller.setPointerCapture(pointerId)
  return end
}
