import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateChatSession } from '@quorvel/core/chat/chat-mutations.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback } from 'react'

export const MAX_CHAT_TITLE_LENGTH = 200

/** The title as it is shown: chats without one are named all the same. */
export function useChatTitle(): (session: Pick<ChatSession, 'title'> | undefined) => string {
  const { t } = useT('chat')
  return useCallback((session) => session?.title.trim() || t(($) => $.window.untitled), [t])
}

/** Saves a typed title, unless it is empty or the present one. */
export function useRenameChat(): (session: ChatSession, typed: string) => void {
  const { mutate } = useUpdateChatSession()
  return useCallback(
    (session, typed) => {
      const title = typed.trim()
      if (title !== '' && title !== session.title) mutate({ sessionId: session.id, title })
    },
    [mutate],
  )
}
