/** Dialogs and sheets. Menus and popovers are only open for a moment, so they don't count. */
const OPEN_DIALOG = '[data-dialog], [role=alertdialog], [role=dialog][aria-modal=true]'

/** Whether a prompt can open without interrupting the user. */
export function isQuietMoment(): boolean {
  if (document.visibilityState !== 'visible' || document.querySelector(OPEN_DIALOG)) return false
  const focused = document.activeElement
  return !(focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea')))
}
