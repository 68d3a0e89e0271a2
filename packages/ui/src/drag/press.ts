/** How far a press must move before it is a drag. */
const ACTIVATION_DISTANCE = 5

const swallow = (event: Event) => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Waits until a press turns out to be a drag. A press that doesn't is left to be a click. Answers with what ends the waiting. */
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

/** Until the button is let go, the browser neither selects text nor drags the link that was pressed. */
export function keepPress(): void {
  const held = new AbortController()
  const { signal } = held
  for (const type of ['selectstart', 'dragstart'])
    addEventListener(type, (event) => event.preventDefault(), { signal, capture: true })
  const letGo = () => held.abort()
  for (const type of ['pointerup', 'pointercancel']) addEventListener(type, letGo, { signal, capture: true })
  // Only the window's own: the press itself takes the focus from whatever had it.
  addEventListener('blur', letGo, { signal })
}

/** The release after a drag, or after one that was given up, would otherwise also be a click on what lies there. */
export function swallowClick(): void {
  const over = new AbortController()
  const options = { signal: over.signal, capture: true }
  addEventListener('click', swallow, options)
  addEventListener('pointerup', () => setTimeout(() => over.abort()), options)
  // The button was let go where the page could not see it: this is another press.
  addEventListener('pointerdown', () => over.abort(), options)
}
