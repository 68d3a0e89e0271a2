import { type LiveEndFollow, RELEASE_DISTANCE } from './live-end-follow.ts'

const LINE_HEIGHT = 40

interface LiveEnd {
  /** The edge at which new content arrives. */
  edge: 'top' | 'bottom'
  /** Distance between the view and that edge in pixels. */
  distance: () => number
  /** Scrolls to that edge. */
  pin: () => void
  /** Also handles keys pressed on controls within the list. Leave it off if the rows use the arrow keys themselves. */
  hearsKeysWithin?: boolean
}

/**
 * Connects a follow controller to a scrollable list: reports input and scrolling to it, and scrolls to the live end when it asks for that.
 * Never prevents native scrolling. Returns a function that disconnects it.
 */
export function followLiveEnd(
  scroller: HTMLElement,
  follow: LiveEndFollow,
  { edge, distance, pin, hearsKeysWithin = false }: LiveEnd,
): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const away = edge === 'top' ? 1 : -1
  let frame = 0
  let finger: number | undefined
  let fingerY = 0

  /**
   * Reports scroll input by the user to the follow controller. `down` is the requested distance toward the end of the
   * content.
   */
  const stage = (down: number) => {
    follow.input(down * away)
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(follow.endInputFrame)
  }
  const on = <Type extends keyof HTMLElementEventMap>(type: Type, hear: (event: HTMLElementEventMap[Type]) => void) =>
    scroller.addEventListener(type, hear, { signal, passive: true })

  on('wheel', ({ deltaY, deltaMode }) => {
    const { DOM_DELTA_LINE, DOM_DELTA_PAGE } = WheelEvent
    const unit = deltaMode === DOM_DELTA_LINE ? LINE_HEIGHT : deltaMode === DOM_DELTA_PAGE ? scroller.clientHeight : 1
    stage(deltaY * unit)
  })

  const findFinger = ({ changedTouches }: TouchEvent) =>
    [...changedTouches].find(({ identifier }) => identifier === finger)
  on('touchstart', ({ changedTouches: [touch] }) => {
    if (finger !== undefined || !touch) return
    finger = touch.identifier
    fingerY = touch.clientY
    follow.touchStart()
  })
  on('touchmove', (event) => {
    const touch = findFinger(event)
    if (!touch) return
    stage(fingerY - touch.clientY)
    fingerY = touch.clientY
  })
  const liftFinger = (event: TouchEvent) => {
    if (!findFinger(event)) return
    finger = undefined
    follow.touchEnd()
  }
  on('touchend', liftFinger)
  on('touchcancel', liftFinger)

  on('keydown', ({ key, shiftKey, target }) => {
    if (target !== scroller && !hearsKeysWithin) return
    const { clientHeight: page, scrollHeight: all } = scroller
    const moves: Partial<Record<string, number>> = {
      ArrowDown: LINE_HEIGHT,
      ArrowUp: -LINE_HEIGHT,
      PageDown: page,
      PageUp: -page,
      ' ': shiftKey ? -page : page,
      Home: -all,
      End: all,
    }
    const down = moves[key]
    if (down === undefined) return
    if (key === (edge === 'top' ? 'End' : 'Home')) follow.disengage()
    else stage(down)
  })

  on('pointerdown', ({ target, pointerType }) => {
    if (pointerType === 'mouse') follow.pointerDown(target === scroller)
  })
  // In the capture phase, so that no other handler can stop the event first.
  for (const type of ['pointerup', 'pointercancel'])
    window.addEventListener(type, () => follow.pointerUp(), { signal, capture: true })

  const measure = () => ({ distance: distance(), size: `${scroller.scrollHeight}, ${scroller.clientHeight}` })
  let last = measure()
  const judgeScroll = ({ target }: Event) => {
    if (target !== scroller) return
    const { distance: now, size } = measure()
    const mustPin = follow.onScroll(now)
    // New content changes a size. Without that, the reader has scrolled. The list gets no event for the wheel over a framed page, nor
    // for the Tab key when it focuses a control further up.
    const isMovedByReader = now > last.distance && size === last.size
    if (mustPin && !isMovedByReader) pin()
    else {
      if (mustPin && now > RELEASE_DISTANCE) follow.disengage()
      // Dragging the scrollbar back to the edge causes no other event.
      if (now <= 0 !== last.distance <= 0) follow.onAtEdgeChange(now <= 0)
    }
    last = { distance: now, size }
  }
  // In the capture phase, before the virtual list renders other rows and changes the distance.
  scroller.addEventListener('scroll', judgeScroll, { signal, passive: true, capture: true })
  const sizes = new ResizeObserver(() => {
    if (follow.onResize(distance())) pin()
  })
  sizes.observe(scroller)
  if (scroller.firstElementChild) sizes.observe(scroller.firstElementChild)

  return () => {
    listening.abort()
    sizes.disconnect()
    cancelAnimationFrame(frame)
    follow.endInputFrame()
    follow.pointerUp()
    follow.touchEnd()
  }
}
