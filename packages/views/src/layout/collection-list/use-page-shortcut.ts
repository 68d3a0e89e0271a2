import { isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import type { RefObject } from 'react'

/** Calls `onKey` for keys without modifiers, except while the element is hidden or the keys go to a dialog, menu or text. */
export function usePageShortcut(
  owner: RefObject<HTMLElement | null>,
  onKey: (event: KeyboardEvent) => void,
  options?: { disabled?: boolean },
): void {
  useKeyDown((event) => {
    if (!isPageShortcutEvent(event)) return
    if (owner.current && owner.current.getClientRects().length > 0) onKey(event)
  }, options)
}
