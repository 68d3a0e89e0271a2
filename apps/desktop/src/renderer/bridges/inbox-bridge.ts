import type { InboxOpenMessage } from '@quorvel/core/desktop/bridge.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { setWebNotificationClickHandler } from '@quorvel/core/inbox/web-notification.ts'
import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useDesktopUnreadBadge } from '@quorvel/views/platform/desktop-badge.ts'
import { useEffect, useEffectEvent } from 'react'

/** Returns the path of the page that a clicked notification opens. */
export function systemNotificationPath({ slug, chatSessionId, issueKey }: InboxOpenMessage): string | undefined {
  if (!slug) return undefined
  const paths = workspaceScoped(slug)
  if (chatSessionId) return paths.chatSession(chatSessionId)
  return issueKey ? `${paths.inbox()}?issue=${encodeURIComponent(issueKey)}` : undefined
}

/** Updates the unread badge on the application's icon, and opens the page of a clicked notification. */
export function DesktopInboxBridge(): null {
  const { push } = useNavigation()
  useDesktopUnreadBadge(useWorkspaceId() || undefined)
  const open = useEffectEvent((item: InboxOpenMessage) => {
    const path = systemNotificationPath(item)
    if (path === undefined) return
    if (item.issueKey) useInboxSelectionStore.getState().requestLanding(item.issueKey)
    push(path)
  })
  useEffect(() => {
    const { desktopAPI } = window
    if (desktopAPI) return desktopAPI.onInboxOpen((item) => open(item))
    setWebNotificationClickHandler((item) => open(item))
    return () => setWebNotificationClickHandler(undefined)
  }, [])
  return null
}
