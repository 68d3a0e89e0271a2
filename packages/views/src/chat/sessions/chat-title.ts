import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useUpdateChatSession } from '@quorvel/core/chat/chat-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { refusedName } from '../../platform/refused-name.ts'

export const MAX_CHAT_TITLE_LENGTH = 200

/** Returns a function that returns a chat's title, or a default title if the chat has none. */
export function useChatTitle(): (session: Pick<ChatSession, 'title'> | undefined) => string {
  const { t } = useT('chat')
  return useCallback((session) => session?.title.trim() || t(($) => $.window.untitled), [t])
}

/** Returns a function that saves a new title. It does nothing if the title is empty or unchanged. */
export function useRenameChat(): (session: ChatSession, typed: string) => void {
  const { mutateAsync } = useUpdateChatSession()
  const failureText = useFailureText()
  return useCallback(
    (session, typed) => {
      const title = typed.trim()
      if (title === '' || title === session.title) return
      mutateAsync({ sessionId: session.id, title }).catch((error: unknown) =>
        toast.error(failureText(error, String(error)), refusedName(title)),
      )
    },
    [mutateAsync, failureText],
  )
}
