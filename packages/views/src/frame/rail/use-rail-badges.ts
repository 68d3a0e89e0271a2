/*
 * Works out which spaces in the rail show a badge. It combines the unread inbox count, the unread
 * chat messages and the status of the team's agents with the user's setting, the guest role and
 * what is on screen. The result contains only spaces that have something to show, and it keeps its
 * identity until one of the three inputs changes.
 */
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useTeamAgentStatus } from '@quorvel/core/agents/use-team-agent-status.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { countUnreadChatMessages } from '@quorvel/core/chat/unread.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useAppForeground } from '../../platform/use-app-foreground.ts'
import type { RailSpaceId } from '../../layout/space-for-path.ts'
import type { RailBadge } from './rail-badge-mark.tsx'

/**
 * Returns the badges of the rail: the numbers of unread notifications and chat messages, and a dot if agents are stuck.
 */
export function useRailBadges(guest: boolean): Partial<Record<RailSpaceId, RailBadge>> {
  const workspaceId = useWorkspaceId()
  const chatPath = useWorkspacePaths().chat()
  const { pathname } = useNavigation()
  const isInForeground = useAppForeground()
  const activeSession = useChatStore((state) => state.activeSessionId)
  const isChatFloating = useChatStore((state) => state.isOpen)
  const showsInbox = useSidebarTreeStore((tree) => tree.inboxSettings.railBadge)
  const hasStuckWork = useTeamAgentStatus(guest ? '' : workspaceId).stuck.length > 0

  const unread = useInboxUnreadCount(workspaceId || undefined)
  // The setting hides only this badge. The count itself is still read, because a hook can't be
  // skipped.
  const inbox = showsInbox ? unread : 0
  // A disabled query sends no request but still returns data that is already in the cache. That is
  // why `chat` below checks for guests again.
  const { data: sessions } = useQuery({ ...chatSessionsOptions(workspaceId), enabled: workspaceId !== '' && !guest })
  // Unread messages of the selected chat don't count while it is on screen. A chat can also be selected without being
  // visible.
  const isReading = isInForeground && (isChatFloating || isPathWithin(pathname, chatPath))
  // Null means that no chat is left out. For example, if a chat is selected while the user is on
  // the issues page and the floating chat is closed, `isReading` is false and its messages count.
  const chat = guest ? 0 : countUnreadChatMessages(sessions, isReading ? activeSession : null)
  // The links are memoised and compare their badge by identity, so a new object on each navigation
  // would re-render them. Spreading `false` adds no key: an inbox count of 3, no chat messages and
  // stuck work give a count for `work` and a dot for `team`, without a `chat` key.
  return useMemo(
    () => ({
      ...(inbox > 0 && { work: { kind: 'count', value: inbox, tone: 'brand' } }),
      ...(chat > 0 && { chat: { kind: 'count', value: chat, tone: 'neutral' } }),
      ...(hasStuckWork && { team: { kind: 'dot' } }),
    }),
    [inbox, chat, hasStuckWork],
  )
}
