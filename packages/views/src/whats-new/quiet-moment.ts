import { topmostDialog } from '@quorvel/ui/lib/dialog-keys.ts'

/** Whether a prompt can open without interrupting the user. Menus and popovers don't count, as they are soon closed. */
export function isQuietMoment(): boolean {
  if (document.visibilityState !== 'visible' || topmostDialog()) return false
  const focused = document.activeElement
  return !(focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea')))
}
