import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { isPageShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'

/** Calls the latest handler when the action's shortcut is pressed. Without a handler, other listeners receive the key press. */
export function useInboxShortcut(action: ShortcutActionId, handler: (() => void) | null | undefined): void {
  useKeyDown((event) => {
    if (!handler || !isPageShortcut(action, event)) return
    // Marks the event as handled, so that other listeners for the same shortcut ignore it.
    event.preventDefault()
    handler()
  })
}
