import { isEditableShortcutTarget, isPortalLayerShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { PEEK_TARGET_ATTR } from '../../peek/peek-marks.ts'

/** Whether keys pressed on this element move the cursor. Buttons and fields keep their own keys, even inside a row. */
export function isCursorKeyTarget(target: EventTarget | null): boolean {
  if (isPortalLayerShortcutTarget(target)) return false
  if (!(target instanceof Element) || target === target.ownerDocument.body) return true
  if (isEditableShortcutTarget(target)) return false
  const row = target.closest(`[${PEEK_TARGET_ATTR}]`)
  if (!row || row.closest('[data-issue-peek]')) return false
  return target === row || target instanceof HTMLAnchorElement
}
