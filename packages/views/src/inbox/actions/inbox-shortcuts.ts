import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { isPageShortcut } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect } from 'react'

/** Calls the latest handler when the action's shortcut is pressed. Without a handler, other listeners receive the key press. */
export function useInboxShortcut(action: ShortcutActionId, handler: (() => void) | null | undefined): void {
  const latest = useLatest(handler)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (!latest.current || !isPageShortcut(action, event)) return
      // Marks the event as handled, so that other listeners for the same shortcut ignore it.
      event.preventDefault()
      latest.current()
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [action, latest])
}
