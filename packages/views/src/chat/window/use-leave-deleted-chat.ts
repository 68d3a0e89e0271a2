import { hasStatus } from '@quorvel/core/api/api-error.ts'
import type { ChatController } from '@quorvel/core/chat/chat-controller.ts'
import { chatMessagesPageOptions } from '@quorvel/core/chat/chat-messages.ts'
import { leaveDeletedChat } from '@quorvel/core/chat/leave-deleted-chat.ts'
import { useInfiniteQuery } from '@tanstack/react-query'
import { useEffect } from 'react'

/**
 * Leaves the open chat if it was deleted while no event could arrive, for example before the start. The list of chats alone is no proof,
 * because it can lack a chat that was just created.
 */
export function useLeaveDeletedChat({ activeSessionId, currentSession }: ChatController, isOpen: boolean): void {
  const { error } = useInfiniteQuery({
    ...chatMessagesPageOptions(activeSessionId ?? ''),
    enabled: isOpen && activeSessionId !== null,
  })
  const isDeleted = !currentSession && hasStatus(error, 404)
  useEffect(() => {
    if (isDeleted && activeSessionId !== null) leaveDeletedChat(activeSessionId)
  }, [isDeleted, activeSessionId])
}
