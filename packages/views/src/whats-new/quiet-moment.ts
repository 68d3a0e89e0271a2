/** Dialogs and sheets. Menus and popovers are only open for a moment, so they don't count. */
const OPEN_DIALOG = '[data-dialog], [role=alertdialog], [role=dialog][aria-modal=true]'

/** Whether a prompt can open without interrupting the user. */
export function isQuietMoment(): boolean {
  // Other tabs can have dialogs too, which are hidden.
  const isDialogOpen = [...document.querySelectorAll(OPEN_DIALOG)].some((dialog) => dialog.checkVisibility())
  if (document.visibilityState !== 'visible' || isDialogOpen) return false
  const focused = document.activeElement
  return !(focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea')))
}
