import { isInTextField } from '@quorvel/core/lib/text-field.ts'
import { isAt } from './opened-field.ts'

/** Like popups, toasts are in front of everything before them in the document. */
const isInFront = (toast: Element, target: Element) =>
  toast.contains(target) || (toast.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_PRECEDING) !== 0

/**
 * Presses go through toasts (see `sonner.css`). They reach only a button below, such as one that somebody presses again, and move no
 * focus, except into a text field of the toast.
 */
export function handlePressOnToast(event: MouseEvent): void {
  const target = event.target as Element
  const toasts = [...document.querySelectorAll('[data-sonner-toast][data-visible=true]')]
  const toast = toasts.find((each) => isAt(event, each) && isInFront(each, target))
  if (!toast || (toast.contains(target) && isInTextField(target))) return
  const isOnControl = target.closest('button, [data-sonner-toast] a') !== null
  if (!isOnControl) event.stopImmediatePropagation()
  if (event.type === 'mousedown' || (event.type === 'click' && !isOnControl)) event.preventDefault()
}
