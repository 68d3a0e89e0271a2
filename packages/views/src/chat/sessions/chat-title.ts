import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useUpdateChatSession } from '@quorvel/core/chat/chat-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback } from 'react'
import { toast } from 'sonner'
import { keepRefusedName } from '../../platform/use-refused-name.tsx'

export const MAX_CHAT_TITLE_LENGTH = 200

/** Returns a function that returns a chat's title, or a default title if the chat has none. */
export function useChatTitle(): (session: Pick<ChatSession, 'title'> | undefined) => string {
  const { t } = useT('chat')
  return useCallback((session) => session?.title.trim() || t(($) => $.window.untitled), [t])
}

/** Returns a function that saves a new title. It does nothing if the title is empty or unchanged. A refused title is kept for its field. */
export function useRenameChat(): (session: ChatSession, typed: string) => void {
  const { mutateAsync } = useUpdateChatSession()
  const failureText = useFailureText()
  return useCallback(
    (session, typed) => {
      const title = typed.trim()
      if (title === '' || title === session.title) return
      mutateAsync({ sessionId: session.id, title }).catch((error: unknown) => {
        const reason = failureText(error, String(error))
        toast.error(reason)
        keepRefusedName(session.id, title, reason)
      })
    },
    [mutateAsync, failureText],
  )
}
