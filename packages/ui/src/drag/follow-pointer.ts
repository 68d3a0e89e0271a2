interface PointerSteps {
  move: (event: PointerEvent) => void
  drop: (event: PointerEvent) => void
  /** Called when Escape is pressed or the window loses the pointer. */
  cancel: () => void
}

/** Reports movements of the pressed pointer until it is released. Abort the signal to stop. */
export function followPointer({ pointerId }: PointerEvent, signal: AbortSignal, { move, drop, cancel }: PointerSteps) {
  const forThisPointer = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pointerId) act(event)
  }
  addEventListener(
    'pointermove',
    forThisPointer((event) => {
      move(event)
      // The button isn't pressed any more, so it was released outside of the page.
      if (event.buttons === 0) cancel()
    }),
    { signal },
  )
  addEventListener('pointerup', forThisPointer(drop), { signal })
  addEventListener('pointercancel', forThisPointer(cancel), { signal })
  addEventListener('blur', cancel, { signal })
  addEventListener(
    'keydown',
    (event) => {
      // Shortcuts would act on the page under the dragged item, for example open a dialog.
      event.preventDefault()
      event.stopImmediatePropagation()
      if (event.key === 'Escape') cancel()
    },
    { signal, capture: true },
  )
}
