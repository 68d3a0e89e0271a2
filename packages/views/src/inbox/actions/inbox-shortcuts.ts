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

/** Whether a key press is meant for an action of the inbox: not while somebody types, nor in a menu or a dialog. */
export const isInboxShortcut = (action: ShortcutActionId, event: KeyboardEvent): boolean =>
  !shouldIgnoreGlobalShortcutEvent(event) &&
  !isEditableShortcutTarget(event.target) &&
  !isPortalLayerShortcutTarget(event.target) &&
  shortcutMatchesEvent(getShortcut(action), event)

const never = () => false

/**
 * Runs the latest handler on the action's keys. Without a handler, or while `yields` holds, the key press goes on. `yields` must keep its
 * identity.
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
      // Ends the press: whoever else listens for the same key ignores handled events.
      event.preventDefault()
      latest.current()
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [action, yields, latest])
}

export const useInboxShortcut = (action: ShortcutActionId, handler: (() => void) | null | undefined): void =>
  useDocumentInboxShortcut(action, handler)
