/** The distance in px after which a press becomes a drag. */
const ACTIVATION_DISTANCE = 5

const swallow = (event: Event) => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Calls `onDrag` when a press becomes a drag. Otherwise it stays a click. Returns a function that stops waiting. */
export function awaitDrag(press: PointerEvent, onDrag: (moved: PointerEvent) => void): () => void {
  const waiting = new AbortController()
  const { signal } = waiting
  const end = () => waiting.abort()
  addEventListener(
    'pointermove',
    (event) => {
      const way = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY)
      if (event.pointerId !== press.pointerId || way < ACTIVATION_DISTANCE) return
      end()
      if (event.buttons !== 0) onDrag(event)
    },
    { signal },
  )
  for (const type of ['pointerup', 'pointercancel', 'blur', 'contextmenu']) addEventListener(type, end, { signal })
  return end
}

/** Prevents text selection and native dragging until the button is released. */
export function keepPress(): void {
  const held = new AbortController()
  const { signal } = held
  for (const type of ['selectstart', 'dragstart'])
    addEventListener(type, (event) => event.preventDefault(), { signal, capture: true })
  const release = () => held.abort()
  for (const type of ['pointerup', 'pointercancel']) addEventListener(type, release, { signal, capture: true })
  // `capture` isn't set, so that only the window's own blur is handled. The press itself blurs the previously focused
  // element.
  addEventListener('blur', release, { signal })
}

/** Ignores the click event after a completed or cancelled drag. */
export function swallowClick(): void {
  const over = new AbortController()
  const options = { signal: over.signal, capture: true }
  addEventListener('click', swallow, options)
  addEventListener('pointerup', () => setTimeout(() => over.abort()), options)
  // A new press means that the button was released outside of the page.
  addEventListener('pointerdown', () => over.abort(), options)
}
