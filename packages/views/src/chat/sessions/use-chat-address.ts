import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'

interface ChatAddress {
  activeSessionId: string | null
  /** The selected agent of the new chat, which is shown while `activeSessionId` is null. */
  newChatAgentId: string | undefined
  onShowSession: (sessionId: string) => void
  onShowNewChat: (agentId: string) => void
  /** Called when the person goes back to the list of chats. Only for narrow windows, which show either the list or one chat. */
  onShowList: (() => void) | undefined
}

/**
 * Synchronises the URL of the chat page with the open chat. A new chat has the URL of its agent. If the URL contains
 * neither a chat nor an agent, the last open chat is shown. Returns false during the first render, when the chat of the
 * URL isn't open yet.
 */
export function useChatAddress(chat: ChatAddress): boolean {
  const { searchParams, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const addressOf = (sessionId: string | null, agentId: string | null | undefined) =>
    sessionId ? paths.chatSession(sessionId) : agentId ? paths.chatWithAgent(agentId) : paths.chat()
  const [sessionId, agentId] = [searchParams.get('session'), searchParams.get('agent')]
  const pageAddress = addressOf(sessionId, agentId)
  const chatAddress = addressOf(chat.activeSessionId, chat.newChatAgentId)
  const lastAddress = useRef<string>(undefined)
  const sync = useEffectEvent((address: string, openAddress: string) => {
    const isFirst = lastAddress.current === undefined
    const hasMoved = lastAddress.current !== address
    lastAddress.current = address
    if (address === openAddress) return
    if (hasMoved && sessionId) chat.onShowSession(sessionId)
    else if (hasMoved && agentId) chat.onShowNewChat(agentId)
    else if (hasMoved && !isFirst && chat.onShowList) chat.onShowList()
    else replace(openAddress)
  })
  const [isOpened, setOpened] = useState(false)
  // A layout effect, so that the previous chat isn't visible for a moment.
  useLayoutEffect(() => {
    sync(pageAddress, chatAddress)
    setOpened(true)
  }, [pageAddress, chatAddress])
  return isOpened
}
