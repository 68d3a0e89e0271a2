import { portalOf } from './focus-origin.ts'

/** Dialogs and sheets, but not menus and popovers. */
const OPEN_DIALOG = ':is([data-dialog], [role=alertdialog]):not([data-closed])'

/** Whoever answers a question sooner can't have read it. */
const UNREAD_MS = 300

const opened = new WeakSet<Element>()
let unreadUntil = 0

/** A dialog that starts on a button may ask something. The Enter of a search, or a second one, would confirm it unread. */
function onFocusIn({ target, timeStamp }: FocusEvent): void {
  const dialog = target instanceof Element && target.closest(OPEN_DIALOG)
  if (!dialog || opened.has(dialog)) return
  opened.add(dialog)
  if (target.matches('button')) unreadUntil = timeStamp + UNREAD_MS
}

/** The topmost open dialog, if the focus is behind it, for example because the dialog has removed the focused button. */
function dialogInFront(): HTMLElement | undefined {
  const { activeElement, body } = document
  const isHidden = activeElement !== body && activeElement?.closest('[aria-hidden=true]')
  if (activeElement !== body && !isHidden) return undefined
  const dialog = [...document.querySelectorAll<HTMLElement>(OPEN_DIALOG)].findLast((open) => open.checkVisibility())
  return dialog && !portalOf(dialog)?.contains(isHidden || null) ? dialog : undefined
}

function onKeyDown(event: KeyboardEvent): void {
  const { key, timeStamp } = event
  const dialog = dialogInFront()
  if (dialog) {
    // The dialog gets the key in place of the page. Tab goes on from there.
    event.stopImmediatePropagation()
    dialog.focus({ preventScroll: true })
    if (!dialog.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault()
  } else if (timeStamp < unreadUntil && /^(.|Enter)$/u.test(key)) {
    unreadUntil = timeStamp + UNREAD_MS
    event.preventDefault()
    event.stopImmediatePropagation()
  } else unreadUntil = 0
}

if (typeof window !== 'undefined') {
  window.addEventListener('focusin', onFocusIn, true)
  window.addEventListener('keydown', onKeyDown, true)
}
