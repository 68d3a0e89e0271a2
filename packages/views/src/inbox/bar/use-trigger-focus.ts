import { useCallback, useRef } from 'react'

/**
 * For a menu that a key can open while the page itself has the focus. The menu would give it back to the first thing in the page that takes it,
 * which is the title, and the next key would be written there.
 */
export function useTriggerFocus() {
  const trigger = useRef<HTMLButtonElement>(null)
  const finalFocus = useCallback(() => trigger.current ?? false, [])
  return { trigger, finalFocus }
}
