import { useMarkChatSessionRead } from '@quorvel/core/chat/chat-mutations.ts'
import { chatActivity } from '@quorvel/core/chat/chat-sessions.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useEffect, useRef } from 'react'
import { useAppForeground } from '../../platform/use-app-foreground.ts'

/** Marks the open chat as read while its window is in the foreground. */
export function useMarkShownChatRead(session: ChatSession | undefined, isShown: boolean): void {
  const { mutate: markRead } = useMarkChatSessionRead()
  const isInForeground = useAppForeground()
  const sessionId = isShown && isInForeground && session?.has_unread ? session.id : undefined
  const activity = session && chatActivity(session)
  /**
   * The last attempt. If the server refuses it, the chat becomes unread again, and the next attempt is only made after
   * a new message.
   */
  const tried = useRef('')
  useEffect(() => {
    const attempt = `${sessionId} ${activity}`
    if (!sessionId || tried.current === attempt) return
    tried.current = attempt
    markRead(sessionId)
  }, [sessionId, activity, markRead])
}
