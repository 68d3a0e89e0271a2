import { useT } from '@quorvel/core/lib/use-t.ts'
import { useUpdateChatSession } from '@quorvel/core/chat/chat-mutations.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback } from 'react'

export const MAX_CHAT_TITLE_LENGTH = 200

/** Returns a function that returns a chat's title, or a default title if the chat has none. */
export function useChatTitle(): (session: Pick<ChatSession, 'title'> | undefined) => string {
  const { t } = useT('chat')
  return useCallback((session) => session?.title.trim() || t(($) => $.window.untitled), [t])
}

/** Returns a function that saves a new title. It does nothing if the title is empty or unchanged. */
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
