import { isWrittenText } from '@quorvel/core/lib/text-field.ts'

/**
 * A button pressed by somebody who is writing a text doesn't take the focus, so that the next letters go on there. They
 * would act as shortcuts otherwise. Fields with one line lose the focus, because many save and close then.
 */
function keepCaret(event: MouseEvent): void {
  const { activeElement: text } = document
  const control =
    event.target instanceof Element ? event.target.closest<HTMLElement>('button, [role=switch], [role=checkbox]') : null
  // The browser starts no drag after a prevented press.
  if (control && !control.draggable && isWrittenText(text) && !text?.contains(control)) event.preventDefault()
}

if (typeof window !== 'undefined') window.addEventListener('mousedown', keepCaret, true)
