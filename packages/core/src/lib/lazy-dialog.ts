import { useLayoutEffect, useState, type ComponentType } from 'react'
import { isImeComposing } from '../shortcuts/shortcut-target.ts'
import { lazyComponent, type LazyComponent } from './lazy-component.tsx'
import { isInTextField } from './text-field.ts'

/** A dialog whose first field has no focus by then has none, or its data failed to load. */
const FIELD_WITHIN_MS = 2000

const openDialogs = () => document.querySelectorAll('[role=dialog], [role=alertdialog]')

/** A dialog that fades out is still in the page. */
const isOpen = (dialog: Element) => dialog.isConnected && !dialog.matches('[data-closed]')

const focusable = 'a[href], button:enabled, input:enabled, select, textarea, [contenteditable=true], [tabindex]'

/** Moves the focus as Tab does. Browsers only do that for a real key. */
function focusNextOf(field: Element): void {
  const dialog = field.closest('[role=dialog], [role=alertdialog]')
  const controls = [...(dialog?.querySelectorAll<HTMLElement>(focusable) ?? [])]
  const at = controls.findIndex((control) => control === field)
  const next = controls.find((control, index) => index > at && control.tabIndex >= 0 && control.checkVisibility())
  next?.focus()
}

const press = (target: Element, key: string) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true }))

/** Keeps the keys that are pressed while a dialog loads, and types them into its first field and, after Tab, the next one. */
class HeldKeys {
  /** Letters and tabs. */
  #typed: string[] = []
  /** Set if it was pressed last. */
  #end: 'Enter' | 'Escape' | undefined
  #listeners: AbortController | undefined
  /** The dialogs that were already open. Keys in the new one are its own. */
  #others = new Set<Element>()
  /** The new dialog, once it had the focus. */
  #dialog: Element | undefined
  /** Whether the keys are still held although the first field has the focus. */
  #isSettling = false

  hold(): void {
    if (this.#listeners) return
    this.#listeners = new AbortController()
    this.#others = new Set(openDialogs())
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
    this.#dialog = undefined
    this.#isSettling = false
  }

  #focused(): Element | undefined {
    const { activeElement } = document
    const dialog = activeElement?.closest('[role=dialog], [role=alertdialog]')
    if (!activeElement || !dialog || this.#others.has(dialog)) return undefined
    this.#dialog = dialog
    return activeElement
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    const { key } = event
    if (event.ctrlKey || event.metaKey || event.altKey || isImeComposing(event)) return
    if (this.#focused() && !this.#isSettling) return
    // A dialog without a field can be closed again before the time is up.
    if (this.#dialog && !isOpen(this.#dialog)) return this.drop()
    if (key === 'Escape') this.#typed = []
    else if (key === 'Tab') this.#typed.push('\t')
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
    // Waits until the dialog has rendered the text.
    if (end) setTimeout(() => press(focused, end) && end === 'Enter' && submitFormOf(focused))
  }
}

/** Browsers submit a form only for a real Enter. */
function submitFormOf(field: Element): void {
  if (field instanceof HTMLInputElement) field.form?.requestSubmit()
}

function HoldsKeys({ open = true }: { open?: boolean }): null {
  const [keys] = useState(() => new HeldKeys())
  useLayoutEffect(() => {
    if (open) keys.hold()
    else keys.drop()
  }, [keys, open])
  useLayoutEffect(() => () => keys.release(), [keys])
  return null
}

/**
 * A dialog whose code loads on first use. Keys that are pressed until then go to its first field, not to the page
 * behind it. Render it only when the dialog is needed, or pass `open`.
 */
export const lazyDialog = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): LazyComponent<Props> => lazyComponent<Props>(load, HoldsKeys as ComponentType<Props>)
