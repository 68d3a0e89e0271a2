import type { KeyInput } from '../src/messages.ts'
import { afterPage } from './after-page.ts'

const modifiers = ['Control', 'Shift', 'Alt', 'Meta', 'AltGraph']
/** Keys with which one edits; all others with Control or Command would reach the browser's own commands. */
const editing = /^([acvxzy]|arrow\w+|home|end|backspace|delete|enter|insert)$/i

const released = new WeakSet<Event>()

export function inputOf(event: KeyboardEvent): KeyInput {
  const { key, code, repeat, isComposing, location } = event
  const names = { shift: event.shiftKey, control: event.ctrlKey, alt: event.altKey, meta: event.metaKey }
  const held = Object.entries(names).flatMap(([name, isHeld]) => (isHeld ? [name] : []))
  return { type: 'keyDown', key, code, isAutoRepeat: repeat, isComposing, location, ...names, modifiers: held }
}

/** A digit with Control or Command alone writes nothing and moves no caret, so a copy of it can do all that it could. */
const canBeHeld = ({ key, control, meta, alt, shift }: KeyInput) =>
  (control || meta) && !alt && !shift && /^\d$/.test(key)

/**
 * Shows keys to the application before the page gets them. Works in every frame, since keys go where the focus is. `isFree` stops
 * the page for some milliseconds, which the real shell never does; `hold` does not, and is answered by `releaseKey` or not at all.
 */
export function installKeys(isFree: (input: KeyInput) => boolean, hold?: (input: KeyInput) => void): void {
  addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, altKey, metaKey } = event
      // The shell's own keys all have a modifier or are function keys. Each ask takes time, and a person types the others.
      if (modifiers.includes(key) || !(ctrlKey || metaKey || altKey || /^F\d+$/.test(key))) return
      if (released.has(event)) return
      const input = inputOf(event)
      if (hold && canBeHeld(input)) hold(input)
      else if (isFree(input)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  afterPage('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && !editing.test(event.key)) event.preventDefault()
  })
}

/** Gives the page a key that was held. */
export function releaseKey({ key, code, location, isAutoRepeat, control, meta }: KeyInput): void {
  const pressed = { key, code, location, repeat: isAutoRepeat, ctrlKey: control, metaKey: meta }
  const event = new KeyboardEvent('keydown', { ...pressed, bubbles: true, cancelable: true, composed: true })
  released.add(event)
  const target = document.activeElement ?? document
  target.dispatchEvent(event)
}
