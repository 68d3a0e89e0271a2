interface PointerSteps {
  move: (event: PointerEvent) => void
  drop: (event: PointerEvent) => void
  /** Escape was pressed, or the window has lost the pointer. */
  cancel: () => void
}

/** Tells what the pressed pointer does until it is let go. Whoever listens ends it by the signal. */
export function followPointer({ pointerId }: PointerEvent, signal: AbortSignal, { move, drop, cancel }: PointerSteps) {
  const ours = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pointerId) act(event)
  }
  addEventListener(
    'pointermove',
    ours((event) => {
      move(event)
      // The button was let go where the page could not see it.
      if (event.buttons === 0) cancel()
    }),
    { signal },
  )
  addEventListener('pointerup', ours(drop), { signal })
  addEventListener('pointercancel', ours(cancel), { signal })
  addEventListener('blur', cancel, { signal })
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return
      event.preventDefault()
      event.stopImmediatePropagation()
      cancel()
    },
    { signal, capture: true },
  )
}
