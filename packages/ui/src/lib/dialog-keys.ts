import { portalOf } from './focus-origin.ts'

/** Dialogs and sheets, but not menus and popovers. */
const OPEN_DIALOG = ':is([data-dialog], [role=alertdialog]):not([data-closed])'

/** Returns the topmost open dialog of the window. Other tabs can have dialogs, too, which are hidden. */
export const openDialog = (): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(OPEN_DIALOG)].findLast((dialog) => dialog.checkVisibility())

/** Returns the topmost open dialog if the focus is behind it, or nowhere. */
function dialogInFront(): HTMLElement | undefined {
  const { activeElement, body } = document
  // An open dialog hides everything behind it from assistive technology.
  const hidden = activeElement?.closest('[aria-hidden=true]')
  if (activeElement !== body && !hidden) return undefined
  const dialog = openDialog()
  return hidden && dialog && portalOf(dialog)?.contains(hidden) ? undefined : dialog
}

/**
 * While a dialog is open, it gets all keys. Without this, the page behind it would get them after the dialog has removed the
 * focused button, for example, or after a second dialog has closed.
 */
function keepInDialog(event: KeyboardEvent): void {
  const dialog = dialogInFront()
  if (!dialog) return
  event.stopImmediatePropagation()
  // Tab then goes on from there.
  dialog.focus({ preventScroll: true })
  if (!dialog.dispatchEvent(new KeyboardEvent('keydown', event))) event.preventDefault()
}

if (typeof window !== 'undefined') window.addEventListener('keydown', keepInDialog, true)
