import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useNavigationActions } from '../navigation/navigation-context.tsx'
import { useIsFloatingChatUsable } from './window/floating-chat-route.ts'

/**
 * Returns a function that starts a new chat with an agent. The chat opens in the floating window if the current page
 * has one, and otherwise on the chat page.
 */
export function useChatWithAgent(): (agentId: string) => void {
  const { push } = useNavigationActions()
  const chatPage = useWorkspacePaths().chat()
  const floats = useIsFloatingChatUsable()
  return (agentId) => {
    const chat = useChatStore.getState()
    if (floats) chat?.startNewChat()
    else {
      chat?.setSelectedProjectId(null)
      chat?.setActiveSession(null)
      push(chatPage)
    }
    chat?.setSelectedAgentId(agentId)
  }
}
