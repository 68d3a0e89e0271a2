import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import {
  isEditableShortcutTarget,
  isPortalLayerShortcutTarget,
  shouldIgnoreGlobalShortcutEvent,
} from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect } from 'react'

/** Whether a key press is the shortcut for this inbox action. False while the user is typing or in a menu or dialog. */
export const isInboxShortcut = (action: ShortcutActionId, event: KeyboardEvent): boolean =>
  !shouldIgnoreGlobalShortcutEvent(event) &&
  !isEditableShortcutTarget(event.target) &&
  !isPortalLayerShortcutTarget(event.target) &&
  shortcutMatchesEvent(getShortcut(action), event)

const never = () => false

/**
 * Calls the latest handler when the action's shortcut is pressed. If there is no handler or `yields` returns true, other listeners receive
 * the key press. `yields` must be a stable function.
 */
function useDocumentInboxShortcut(
  action: ShortcutActionId,
  handler: (() => void) | null | undefined,
  yields: () => boolean = never,
): void {
  const latest = useLatest(handler)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (!latest.current || yields() || !isInboxShortcut(action, event)) return
      // Marks the event as handled, so that other listeners for the same shortcut ignore it.
      event.preventDefault()
      latest.current()
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [action, yields, latest])
}

export const useInboxShortcut = (action: ShortcutActionId, handler: (() => void) | null | undefined): void =>
  useDocumentInboxShortcut(action, handler)
