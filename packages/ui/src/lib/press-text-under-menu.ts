import { TEXT_FIELD } from '@quorvel/core/lib/text-field.ts'

/** An open menu covers the page with this element. A press on it closes the menu, and reaches nothing below. */
const BACKDROP = '[role=presentation][data-base-ui-inert]'

/** A press on a text beside an open menu also puts the caret there. Otherwise letters typed next would be shortcuts. */
function enterText({ target: backdrop, clientX, clientY }: PointerEvent): void {
  if (!(backdrop instanceof HTMLElement && backdrop.matches(BACKDROP)) || !document.querySelector('[role=menu]')) return
  backdrop.style.pointerEvents = 'none'
  const { offsetNode: node, offset = 0 } = document.caretPositionFromPoint(clientX, clientY) ?? {}
  backdrop.style.pointerEvents = ''
  const field = (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>(TEXT_FIELD)
  if (!node || !field) return
  // The browser takes the focus away at the `mousedown` that follows.
  setTimeout(() => {
    field.focus({ preventScroll: true })
    if (field.isContentEditable) getSelection()?.collapse(node, offset)
    // Number fields, for example, have no caret to set.
    else if (
      field instanceof HTMLTextAreaElement ||
      (field instanceof HTMLInputElement && field.selectionStart !== null)
    )
      field.setSelectionRange(offset, offset)
  })
}

if (typeof window !== 'undefined') window.addEventListener('pointerdown', enterText, true)
