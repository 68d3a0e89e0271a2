import { isImeComposing } from '../shortcuts/shortcut-target.ts'
import { controlsIn } from './controls.ts'
import { isInTextField, TEXT_FIELD } from './text-field.ts'

/** A dialog whose first field has no focus by then has none, or its data failed to load. */
const FIELD_WITHIN_MS = 2000

export const DIALOG = '[role=dialog], [role=alertdialog]'

/** A dialog that fades out is still in the page. */
const isOpen = (place: Element) => place.isConnected && !place.matches('[data-closed]')

/** Moves the focus as Tab does. Browsers only do that for a real key. */
function focusNextOf(field: Element | null): void {
  const controls = controlsIn(field?.closest(DIALOG))
  controls[controls.findIndex((control) => control === field) + 1]?.focus()
}

/** Presses Enter or Escape. Browsers submit a form or break a line only for a real Enter. */
function press(key: string): void {
  const target = document.activeElement
  if (!target || (key === 'Enter' && !isInTextField(target))) return
  const isFree = target.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true }))
  if (!isFree || key !== 'Enter') return
  if (target instanceof HTMLInputElement) target.form?.requestSubmit()
  else document.execCommand('insertText', false, '\n')
}

const isLetter = (key: string | undefined) => key !== undefined && /^.$/u.test(key)

const nextTask = () => new Promise((resolve) => setTimeout(resolve))

const holding = new Set<HeldKeys>()

/** Whether the next key is held for a dialog or text field that appears later. It is no shortcut then. */
export const areKeysHeld = (): boolean => [...holding].some((keys) => keys.isHolding())

/** Keeps the keys that are pressed while a dialog or a text field is awaited, and presses them there in the same order. */
export class HeldKeys {
  /** Selects what the keys are held for: a dialog or a text field. */
  readonly #selector: string
  #keys: string[] = []
  #listeners: AbortController | undefined
  /** The matching elements that existed before. Keys are held until a new one has the focus. */
  #others = new Set<Element>()
  /** The new dialog or text field, as soon as it has had the focus. */
  #place: Element | undefined
  /** Whether the held keys are being pressed in the new field. Keys that the person presses meanwhile come after them. */
  #isPressing = false
  /** Whether the server hasn't answered yet. */
  #isRequesting = false

  constructor(selector: string) {
    this.#selector = selector
  }

  hold(): void {
    if (this.#listeners) return
    holding.add(this)
    this.#listeners = new AbortController()
    this.#others = new Set(document.querySelectorAll(this.#selector))
    window.addEventListener('keydown', this.#onKeyDown, { capture: true, signal: this.#listeners.signal })
  }

  /** Holds the keys for what appears after a request, however long it takes. Escape ends this, in case it never ends. */
  async holdDuring<Result>(request: Promise<Result>): Promise<Result> {
    this.hold()
    this.#isRequesting = true
    try {
      const result = await request
      this.#isRequesting = false
      // Whoever has gone on in another new field meanwhile gets nothing typed into it.
      if (this.#focused()) this.drop()
      else this.release()
      return result
    } catch (error) {
      this.drop()
      throw error
    }
  }

  /** Call it once the dialog is rendered. */
  release(): void {
    const { signal } = this.#listeners ?? {}
    if (!signal) return
    // The dialog moves the focus after it was rendered, sometimes first to itself and then to a field.
    window.addEventListener('focusin', () => queueMicrotask(this.#pressInField), { capture: true, signal })
    setTimeout(() => this.drop(), FIELD_WITHIN_MS)
    queueMicrotask(this.#pressInField)
  }

  drop(): void {
    holding.delete(this)
    this.#listeners?.abort()
    this.#listeners = undefined
    this.#keys = []
    this.#place = undefined
    this.#isPressing = false
    this.#isRequesting = false
  }

  #focused(): Element | undefined {
    const { activeElement } = document
    const place = activeElement?.closest(this.#selector)
    if (!activeElement || !place || this.#others.has(place)) return undefined
    this.#place = place
    return activeElement
  }

  isHolding(): boolean {
    // A dialog without a field can be closed again before the time is up.
    return this.#isPressing || (!this.#focused() && (!this.#place || isOpen(this.#place)))
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    const { key, isTrusted } = event
    // The held keys are pressed by events that aren't trusted.
    if (!isTrusted || event.ctrlKey || event.metaKey || event.altKey || isImeComposing(event)) return
    if (!this.isHolding()) return this.#focused() ? undefined : this.drop()
    event.preventDefault()
    event.stopImmediatePropagation()
    if (key === 'Escape' && this.#isRequesting) this.drop()
    else if (key === 'Backspace' && isLetter(this.#keys.at(-1))) this.#keys.pop()
    else if (isLetter(key) || ['Tab', 'Enter', 'Escape'].includes(key)) this.#keys.push(key)
  }

  readonly #pressInField = async () => {
    const field = this.#focused()
    const { signal } = this.#listeners ?? {}
    if (!field || !signal || this.#isPressing) return
    if (!isInTextField(field) && !this.#keys.includes('Escape')) return
    this.#isPressing = true
    // The dialog can focus its first field once more in the next frame, which would undo the Tab.
    if (this.#keys.includes('Tab')) await new Promise(requestAnimationFrame).then(nextTask)
    while (!signal.aborted && this.#keys.length > 0) {
      const end = this.#keys.findIndex((key) => !isLetter(key))
      const text = this.#keys.splice(0, end === -1 ? this.#keys.length : end).join('')
      // Deprecated, but the only way to type into every kind of editor, with undo.
      if (text !== '' && isInTextField(document.activeElement)) document.execCommand('insertText', false, text)
      const key = this.#keys.shift()
      if (key === 'Tab') focusNextOf(document.activeElement)
      else if (key) {
        // React must first render the inserted text. Otherwise Enter would submit the form without it.
        await nextTask()
        press(key)
        // The key can move the focus, which the next letters follow.
        if (this.#keys.length > 0) await nextTask()
      }
    }
    if (!signal.aborted) this.drop()
  }
}

/**
 * Call it when the person has asked for a text field that appears after a request, such as the title of a document that is
 * being created. The keys pressed until then are pressed in that field. A click ends this. Returns the request's result.
 */
export function holdKeysDuring<Result>(request: Promise<Result>): Promise<Result> {
  const keys = new HeldKeys(TEXT_FIELD)
  window.addEventListener('pointerdown', () => keys.drop(), { capture: true, once: true })
  return keys.holdDuring(request)
}

/** The same for a text field that appears in a moment, without a request. */
export const holdKeysForNextField = (): void => void holdKeysDuring(Promise.resolve())
