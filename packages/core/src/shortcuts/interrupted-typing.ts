import { isInTextField } from '../lib/text-field.ts'
import { isShortcutModifierKey } from './shortcut-event.ts'
import { isWithin } from './shortcut-target.ts'

/** Whoever pauses longer has noticed that the text field no longer has the focus. */
const PAUSE_MS = 500

/**
 * Ignores the letters of somebody who is still typing when a text field loses the focus by itself: its text was sent, or a
 * colleague has deleted what it belongs to. They would act as shortcuts. A pause ends this, and so does any other key or a click.
 * Returns a function to stop.
 */
export function ignoreInterruptedTyping(): () => void {
  const listeners = new AbortController()
  const options = { capture: true, signal: listeners.signal }
  /** Whether the last key or press can have taken the focus from the field on purpose. */
  let isLeaving = false
  let typedAt = -Infinity
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event
    if (isShortcutModifierKey(key)) return
    const isWithModifier = event.ctrlKey || event.metaKey || event.altKey
    const isLetter = !isWithModifier && /^.$/u.test(key)
    const isSending = isWithModifier && key === 'Enter'
    isLeaving = !isLetter && !isSending
    if (isLetter && target === document.body && timeStamp - typedAt < PAUSE_MS) {
      typedAt = timeStamp
      event.preventDefault()
      event.stopImmediatePropagation()
    } else typedAt = -Infinity
  }
  const onFocusOut = ({ target, relatedTarget, timeStamp }: FocusEvent) => {
    // A form in a dialog that closes after Ctrl+Enter is done. The next letter can open another one.
    const isInPage = isInTextField(target) && !isWithin(target, '[role=dialog]')
    if (!isLeaving && !relatedTarget && isInPage) typedAt = timeStamp
  }
  window.addEventListener('keydown', onKeyDown, options)
  window.addEventListener('focusout', onFocusOut, options)
  const onPress = () => {
    isLeaving = true
    typedAt = -Infinity
  }
  window.addEventListener('pointerdown', onPress, options)
  // A click can close a popup with the field. If the field loses the focus only later, the click has sent its text.
  window.addEventListener('click', () => setTimeout(() => (isLeaving = false)), options)
  return () => listeners.abort()
}
