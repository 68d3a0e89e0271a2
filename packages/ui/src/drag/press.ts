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
  for (const type of ['pointerup', 'pointercancel', 'blur'])
    addEventListener(type, () => held.abort(), { signal, capture: true })
}

/** The release that ends a drag would otherwise also be a click on what lies there. */
export function swallowNextClick(): void {
  addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', swallow, true))
}
