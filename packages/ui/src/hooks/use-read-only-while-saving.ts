import { useLayoutEffect, useRef, type RefObject } from 'react'
import { textFieldsIn } from '../lib/typed-text.ts'

const edits = ['keydown', 'keypress', 'beforeinput', 'paste', 'cut', 'drop']
/**
 * Enter would submit the form again, and Escape would take the focus out of an editor. Editors also delete text without
 * a `beforeinput` event.
 */
const refusedKeys = ['Enter', 'Escape', 'Backspace', 'Delete']

function refuse(event: Event): void {
  if (event instanceof KeyboardEvent && event.type === 'keydown') {
    if (!refusedKeys.includes(event.key)) return
    // In a field of one line, Escape closes the dialog, which asks while it is saving.
    if (event.key === 'Escape' && event.currentTarget instanceof HTMLInputElement) return
  }
  event.preventDefault()
  event.stopImmediatePropagation()
}

/**
 * Makes text fields read-only, and returns a function that makes them editable again. The fields aren't disabled,
 * because a disabled field loses the focus.
 */
export function makeReadOnly(fields: readonly Element[]): () => void {
  const inputs = fields.filter((field) => 'readOnly' in field && !field.readOnly) as HTMLInputElement[]
  for (const input of inputs) input.readOnly = true
  for (const field of fields) for (const type of edits) field.addEventListener(type, refuse, true)
  return () => {
    for (const input of inputs) input.readOnly = false
    for (const field of fields) for (const type of edits) field.removeEventListener(type, refuse, true)
  }
}

/**
 * For the footer of a dialog. While one of its buttons is loading, the text fields of the dialog are read-only, because
 * text that is typed then would be lost when the dialog closes. Fields with `KEEPS_TEXT` stay editable.
 */
export function useReadOnlyWhileSaving(): RefObject<HTMLDivElement | null> {
  const footer = useRef<HTMLDivElement>(null)
  // Runs after each render, because the footer doesn't know when its buttons are loading.
  useLayoutEffect(() => {
    const dialog = footer.current?.querySelector('[data-loading]')?.closest('[role=dialog], [role=alertdialog]')
    return dialog ? makeReadOnly(textFieldsIn(dialog)) : undefined
  })
  return footer
}
