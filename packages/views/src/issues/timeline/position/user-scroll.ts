import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { SCROLL_KEYS } from '@quorvel/core/shortcuts/keys-without-focus.ts'

const POINTER_EVENTS = ['wheel', 'touchstart', 'pointerdown'] as const
const MODIFIER_KEYS = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'Fn'])

/** Calls back on any input by which the reader may scroll, so that programmatic scrolling can stop. Returns a function that unsubscribes. */
export function listenForUserScroll(container: HTMLElement, onUserInput: () => void): () => void {
  const page = container.ownerDocument
  const onKeyDown = ({ key, target }: KeyboardEvent) => {
    if (MODIFIER_KEYS.has(key)) return
    const isWithin = target instanceof Node && container.contains(target)
    if (isWithin || (SCROLL_KEYS.has(key) && !isInTextField(target))) onUserInput()
  }
  for (const type of POINTER_EVENTS) container.addEventListener(type, onUserInput, { passive: true })
  page.addEventListener('keydown', onKeyDown, true)
  return () => {
    for (const type of POINTER_EVENTS) container.removeEventListener(type, onUserInput)
    page.removeEventListener('keydown', onKeyDown, true)
  }
}
