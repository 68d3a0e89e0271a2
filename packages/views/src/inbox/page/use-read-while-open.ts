import { useMarkInboxRead } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useEffect, useRef } from 'react'
import { useAppForeground } from '../../platform/use-app-foreground.ts'

/**
 * Marks the open notification as read, and also new ones for the same issue. Each is marked only once, so that a failed
 * request isn't repeated endlessly. The user can therefore also mark the open notification as unread.
 */
export function useReadWhileOpen(item: InboxItem | undefined, openKey: string | null): void {
  const ws = useWorkspaceId()
  const isInForeground = useAppForeground()
  const manualUnreadId = useInboxSelectionStore((state) => state.manualUnreadIdByWorkspace[ws])
  const { mutate: markRead } = useMarkInboxRead()
  const seen = useRef(new Set<string>())
  const lastKey = useRef(openKey)
  useEffect(() => {
    // Doesn't run on unmount, because switching to another tab also unmounts the page.
    if (lastKey.current === openKey) return
    lastKey.current = openKey
    seen.current.clear()
    useInboxSelectionStore.getState().clearManualUnread(ws)
  }, [ws, openKey])
  const id = item && !item.read ? item.id : undefined
  useEffect(() => {
    if (!id || !isInForeground || id === manualUnreadId || seen.current.has(id)) return
    seen.current.add(id)
    markRead(id)
  }, [id, isInForeground, manualUnreadId, markRead])
}

/** Call this when the user opens a notification, to mark it as read and scroll its issue to the comment. */
export function prepareOpening({ id, issue_id, workspace_id }: InboxItem): void {
  const selection = useInboxSelectionStore.getState()
  selection.clearManualUnread(workspace_id, id)
  if (issue_id) selection.requestLanding(issue_id)
}
