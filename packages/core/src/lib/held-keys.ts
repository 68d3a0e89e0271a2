import { isImeComposing } from '../shortcuts/shortcut-target.ts'
import { controlsIn } from './controls.ts'
import { isInTextField, TEXT_FIELD } from './text-field.ts'

/** How long to wait until a text field has the focus. After that, the dialog has none, or its data failed to load. */
const FIELD_WITHIN_MS = 2000

export const DIALOG = '[role=dialog], [role=alertdialog]'

/** A dialog that fades out is still in the page. */
const isOpen = (place: Element) => place.isConnected && !place.matches('[data-closed]')

/** Whether the person is using a menu. It is rendered outside the dialog that contains its button. */
const isInOpenMenu = (): boolean => {
  const menu = document.activeElement?.closest('[role=menu], [role=listbox]')
  return Boolean(menu && isOpen(menu))
}

/** Moves the focus as Tab does. Browsers only do that for a real key. */
function focusNextOf(field: Element | null): void {
  const controls = controlsIn(field?.closest(DIALOG))
  controls[controls.findIndex((control) => control === field) + 1]?.focus()
}

/** Simulates Enter or Escape. Browsers ignore a simulated Enter, so this submits the form or starts a new line itself. */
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

/** Whether the next key is stored for a dialog or text field that isn't there yet. Shortcuts must ignore that key. */
export const areKeysHeld = (): boolean => [...holding].some((keys) => keys.isHolding())

/**
 * Stores the keys that are pressed while a dialog or text field is still loading. When it is there, simulates them in it, in
 * the same order.
 */
export class HeldKeys {
  /** A CSS selector for dialogs or for text fields, depending on what is loading. */
  readonly #selector: string
  #keys: string[] = []
  #listeners: AbortController | undefined
  /** The dialogs or text fields that existed before. Keys are stored until another one has the focus. */
  #others = new Set<Element>()
  /** The new dialog or text field, as soon as it has had the focus. */
  #place: Element | undefined
  /** Whether the stored keys are being simulated. Keys that the person presses meanwhile are added after them. */
  #isPressing = false
  /** Whether the request of `holdDuring` is still running. */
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

  /** Stores the keys until the request has ended. Escape ends it earlier, so that a hanging server can't block the keyboard. */
  async holdDuring<Result>(request: Promise<Result>): Promise<Result> {
    this.hold()
    this.#isRequesting = true
    try {
      const result = await request
      this.#isRequesting = false
      // The person has meanwhile opened another text field and is typing there, so the stored keys are dropped.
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
    if (this.#isPressing) return true
    if (this.#focused()) return false
    // A dialog can have no text field for which keys could be held. So keys are no longer held once the dialog is closed or
    // the user has opened one of its menus, even before FIELD_WITHIN_MS has passed.
    return !this.#place || (isOpen(this.#place) && !isInOpenMenu())
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    const { key, isTrusted } = event
    // Events that aren't trusted are the simulated keys. They must not be stored again.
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
        // Enter can move the focus, for example from a title to the text below it. The next letters are typed there.
        if (this.#keys.length > 0) await nextTask()
      }
    }
    if (!signal.aborted) this.drop()
  }
}

/**
 * Call it when the person has asked for a text field that appears after a request, such as the title of a document that is
 * being created. What is typed until then arrives in that field, unless the person clicks somewhere. Returns the request's result.
 */
export function holdKeysDuring<Result>(request: Promise<Result>): Promise<Result> {
  const keys = new HeldKeys(TEXT_FIELD)
  window.addEventListener('pointerdown', () => keys.drop(), { capture: true, once: true })
  return keys.holdDuring(request)
}

/** Like `holdKeysDuring`, for a text field that appears without a request, in the next moment. */
export const holdKeysForNextField = (): void => void holdKeysDuring(Promise.resolve())
