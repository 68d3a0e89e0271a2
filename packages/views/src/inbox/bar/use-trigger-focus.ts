import { useCallback, useRef } from 'react'

/**
 * Returns the focus to a menu's button when the menu closes. If a shortcut opened the menu while nothing had the focus, the menu would
 * otherwise focus the first field of the page, the title, and the next shortcut would be typed into it.
 */
export function useTriggerFocus() {
  const trigger = useRef<HTMLButtonElement>(null)
  const finalFocus = useCallback(() => trigger.current ?? false, [])
  return { trigger, finalFocus }
}
