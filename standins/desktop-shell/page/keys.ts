import { afterPage } from './after-page.ts'

const modifiers = ['Control', 'Shift', 'Alt', 'Meta', 'AltGraph']
/** Keys with which one edits; all others with Control or Command would reach the browser's own commands. */
const editing = /^([acvxzy]|arrow\w+|home|end|backspace|delete|enter|insert)$/i

/** Shows keys to the application before the page gets them. Works in every frame, since keys go where the focus is. */
export function installKeys(isFree: (input: object) => boolean): void {
  addEventListener(
    'keydown',
    (event) => {
      const { key, code, repeat, isComposing, shiftKey, ctrlKey, altKey, metaKey, location } = event
      // The shell's own keys all have a modifier or are function keys. Each ask takes time, and a person types the others.
      if (modifiers.includes(key) || !(ctrlKey || metaKey || altKey || /^F\d+$/.test(key))) return
      const names = { shift: shiftKey, control: ctrlKey, alt: altKey, meta: metaKey }
      const held = Object.entries(names).flatMap(([name, isHeld]) => (isHeld ? [name] : []))
      const about = { type: 'keyDown', key, code, isAutoRepeat: repeat, isComposing, location }
      if (isFree({ ...about, ...names, modifiers: held })) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  afterPage('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && !editing.test(event.key)) event.preventDefault()
  })
}
