/** Sheets, dialogs and questions of the kit. Menus and popovers are left soon, and don't count. */
const OPEN_DIALOG =
  '[data-slot=dialog-content], [data-slot=sheet-content], [role=alertdialog], [role=dialog][aria-modal=true]'

/** Whether somebody could be told something without interrupting them. */
export function isQuietMoment(): boolean {
  if (document.visibilityState !== 'visible' || document.querySelector(OPEN_DIALOG)) return false
  const focused = document.activeElement
  return !(focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea')))
}
