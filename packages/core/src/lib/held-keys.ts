import { isImeComposing } from '../shortcuts/shortcut-target.ts'
import { controlsIn } from './controls.ts'
import { isInTextField, TEXT_FIELD } from './text-field.ts'

/** A dialog whose first field has no focus by then has none, or its data failed to load. */
const FIELD_WITHIN_MS = 2000

export const DIALOG = '[role=dialog], [role=alertdialog]'

/** A dialog that fades out is still in the page. */
const isOpen = (place: Element) => place.isConnected && !place.matches('[data-closed]')

/** Moves the focus as Tab does. Browsers only do that for a real key. */
function focusNextOf(field: Element): void {
  const controls = controlsIn(field.closest(DIALOG))
  controls[controls.findIndex((control) => control === field) + 1]?.focus()
}

const press = (target: Element, key: string) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true }))

/** Keeps the keys that are pressed while a dialog loads, and types them into its first field and, after Tab, the next one. */
export class HeldKeys {
  /** Selects what the keys are held for: a dialog or a text field. */
  readonly #selector: string
  /** Letters and tabs. */
  #typed: string[] = []
  /** The last held key, if it was Enter or Escape. */
  #end: 'Enter' | 'Escape' | undefined
  #listeners: AbortController | undefined
  /** The matching elements that existed before. Keys are held until a new one has the focus. */
  #others = new Set<Element>()
  /** The new dialog or text field, as soon as it has had the focus. */
  #place: Element | undefined
  /** Whether the keys are still held although the first field has the focus. */
  #isSettling = false

  constructor(selector: string) {
    this.#selector = selector
  }

  hold(): void {
    if (this.#listeners) return
    this.#listeners = new AbortController()
    this.#others = new Set(document.querySelectorAll(this.#selector))
    window.addEventListener('keydown', this.#onKeyDown, { capture: true, signal: this.#listeners.signal })
  }

  /** Call it once the dialog is rendered. */
  release(): void {
    const { signal } = this.#listeners ?? {}
    if (!signal) return
    // The dialog moves the focus after it was rendered, sometimes first to itself and then to a field.
    window.addEventListener('focusin', () => queueMicrotask(this.#typeIntoField), { capture: true, signal })
    setTimeout(() => this.drop(), FIELD_WITHIN_MS)
    queueMicrotask(this.#typeIntoField)
  }

  drop(): void {
    this.#listeners?.abort()
    this.#listeners = undefined
    this.#typed = []
    this.#end = undefined
    this.#place = undefined
    this.#isSettling = false
  }

  #focused(): Element | undefined {
    const { activeElement } = document
    const place = activeElement?.closest(this.#selector)
    if (!activeElement || !place || this.#others.has(place)) return undefined
    this.#place = place
    return activeElement
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    const { key } = event
    if (event.ctrlKey || event.metaKey || event.altKey || isImeComposing(event)) return
    if (this.#focused() && !this.#isSettling) return
    // A dialog without a field can be closed again before the time is up.
    if (this.#place && !isOpen(this.#place)) return this.drop()
    if (key === 'Tab') this.#typed.push('\t')
    else if (key === 'Backspace' && this.#typed.at(-1) !== '\t') this.#typed.pop()
    else if (/^.$/u.test(key)) this.#typed.push(key)
    this.#end = key === 'Enter' || key === 'Escape' ? key : undefined
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  readonly #typeIntoField = () => {
    const field = this.#focused()
    if (!field || !this.#listeners || this.#isSettling) return
    if (this.#end !== 'Escape' && !isInTextField(field)) return
    if (!this.#typed.includes('\t')) return this.#type(field)
    // The dialog can focus its first field once more in the next frame, which would undo the Tab.
    this.#isSettling = true
    requestAnimationFrame(() => setTimeout(() => this.#isSettling && this.#type(this.#focused() ?? field)))
  }

  #type(field: Element): void {
    const [texts, end] = [this.#typed.join('').split('\t'), this.#end]
    this.drop()
    let focused: Element = field
    for (const [index, text] of texts.entries()) {
      if (index > 0) focusNextOf(focused)
      focused = document.activeElement ?? field
      // Deprecated, but the only way to type into every kind of editor, with undo.
      if (text !== '' && isInTextField(focused)) document.execCommand('insertText', false, text)
    }
    // React must first render the inserted text. Otherwise Enter would submit the form without it.
    if (end) setTimeout(() => press(focused, end) && end === 'Enter' && submitFormOf(focused))
  }
}

/** Browsers submit a form only for a real Enter. */
function submitFormOf(field: Element): void {
  if (field instanceof HTMLInputElement) field.form?.requestSubmit()
}

/**
 * Call it when the person has asked for a text field that appears later, such as the title of a document that is being
 * created. The keys pressed until then are typed into it. A press ends this, and so does the returned function.
 */
export function holdKeysForNextField(): () => void {
  const keys = new HeldKeys(TEXT_FIELD)
  const drop = () => keys.drop()
  keys.hold()
  keys.release()
  window.addEventListener('pointerdown', drop, { capture: true, once: true })
  return drop
}
