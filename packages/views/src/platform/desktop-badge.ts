import { useQuery } from '@tanstack/react-query'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { countUnreadChatMessages } from '@quorvel/core/chat/unread.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useEffect } from 'react'
import { desktopAPI } from './desktop-bridge.ts'

/** Reports this window's share of the number on the application icon, even while the window is hidden. */
export function useDesktopUnreadBadge(workspaceId: string | undefined): void {
  const inbox = useInboxUnreadCount(workspaceId)
  const { data: sessions } = useQuery({
    ...chatSessionsOptions(workspaceId ?? ''),
    enabled: workspaceId !== undefined,
  })
  const unread = workspaceId === undefined ? 0 : inbox + countUnreadChatMessages(sessions)
  useEffect(() => desktopAPI()?.setUnreadBadge?.(unread), [unread])
  // Removes the number when the user signs out, which unmounts the component that calls this hook.
  useEffect(() => () => desktopAPI()?.setUnreadBadge?.(0), [])
}
