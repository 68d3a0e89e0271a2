import { prefetchChatSession } from '@quorvel/core/chat/prefetch-chat-session.ts'
import { sortChatSessions } from '@quorvel/core/chat/chat-sessions.ts'
import { COMPOSIO_MCP_APPS_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { chatAppRequestsOptions } from '@quorvel/core/connected-apps/queries.ts'
import { warmAtIdle } from '@quorvel/core/lib/warm-at-idle.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useMemo } from 'react'

const MAX_WITHOUT_CHAT = 2

/**
 * Returns the chats that the user will probably open next, most likely first. These are the neighbours of the open
 * chat, because archiving it opens the next one.
 */
export function pickAdjacentChatSessions(
  sessions: readonly ChatSession[],
  activeSessionId: string | null,
): ChatSession[] {
  const sorted = sortChatSessions(sessions)
  const isArchived = ({ status }: ChatSession) => status === 'archived'
  const history = sorted.filter((session) => !isArchived(session))
  for (const list of [history, sorted.filter(isArchived)]) {
    const index = list.findIndex(({ id }) => id === activeSessionId)
    if (index >= 0) return [index + 1, index - 1, index + 2].flatMap((place) => list[place] ?? [])
  }
  return history.slice(0, MAX_WITHOUT_CHAT)
}

interface ChatSessionPrefetch {
  wsId: string
  sessions: readonly ChatSession[]
  activeSessionId: string | null
  isActive?: boolean
}

/** Prefetches the chats above and below the open one. Returns a function that prefetches any other. */
export function useChatSessionPrefetch({ wsId, sessions, activeSessionId, isActive = true }: ChatSessionPrefetch) {
  const cache = useQueryClient()
  const hasApps = useFeatureEnabled(COMPOSIO_MCP_APPS_FLAG, false)
  const prefetchSession = useCallback(
    async (sessionId: string): Promise<void> => {
      if (!wsId || !sessionId) return
      const requests = hasApps && cache.prefetchQuery(chatAppRequestsOptions(wsId, sessionId))
      await Promise.allSettled([prefetchChatSession(cache, sessionId), requests])
    },
    [cache, wsId, hasApps],
  )
  const targets = useMemo(
    () => (isActive ? pickAdjacentChatSessions(sessions, activeSessionId).map(({ id }) => id) : []).join(','),
    [isActive, sessions, activeSessionId],
  )
  const hasChat = activeSessionId !== null
  useEffect(
    () =>
      warmAtIdle(
        targets.split(',').filter(Boolean),
        prefetchSession,
        hasChat ? { timeout: 150, delay: 100 } : { timeout: 400, delay: 300 },
      ),
    [targets, prefetchSession, hasChat],
  )
  return prefetchSession
}
