import type { KeyInput } from '../src/messages.ts'
import { afterPage } from './after-page.ts'

const modifiers = ['Control', 'Shift', 'Alt', 'Meta', 'AltGraph']
/** Editing keys. Any other key with Ctrl or Cmd could trigger a shortcut of Chromium itself, and is prevented. */
const editing = /^([acvxzy]|arrow\w+|home|end|backspace|delete|enter|insert)$/i

const released = new WeakSet<Event>()

function inputOf(event: KeyboardEvent): KeyInput {
  const { key, code, repeat, isComposing, location } = event
  const names = { shift: event.shiftKey, control: event.ctrlKey, alt: event.altKey, meta: event.metaKey }
  const held = Object.entries(names).flatMap(([name, isHeld]) => (isHeld ? [name] : []))
  return { type: 'keyDown', key, code, isAutoRepeat: repeat, isComposing, location, ...names, modifiers: held }
}

/**
 * Whether the key can be delayed and dispatched again as a copy. That works for Ctrl/Cmd+digit, because it has no
 * default action in the page.
 */
const canBeHeld = ({ key, control, meta, alt, shift }: KeyInput) =>
  (control || meta) && !alt && !shift && /^\d$/.test(key)

/**
 * Lets the main process handle keys before the page does. Runs in every frame, because key events go to the focused
 * one. `isFree` blocks the page for some milliseconds. `hold` doesn't block: `releaseKey` gives the key back to the
 * page if the application doesn't use it. `report` receives the keys that can't be shortcuts.
 */
export function installKeys(
  isFree: (input: KeyInput) => boolean,
  { hold, report }: { hold?: (input: KeyInput) => void; report?: (input: KeyInput) => void },
): void {
  addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, altKey, metaKey } = event
      // Application shortcuts have a modifier or are function keys. Other keys skip the slow call, so that typing stays fast.
      if (modifiers.includes(key) || !(ctrlKey || metaKey || altKey || /^F\d+$/.test(key))) {
        report?.(inputOf(event))
        return
      }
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

/** Dispatches a held key to the page. */
export function releaseKey({ key, code, location, isAutoRepeat, control, meta }: KeyInput): void {
  const pressed = { key, code, location, repeat: isAutoRepeat, ctrlKey: control, metaKey: meta }
  const event = new KeyboardEvent('keydown', { ...pressed, bubbles: true, cancelable: true, composed: true })
  released.add(event)
  const target = document.activeElement ?? document
  target.dispatchEvent(event)
}
