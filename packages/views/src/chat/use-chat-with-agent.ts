import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useNavigationActions } from '../navigation/navigation-context.tsx'
import { useIsFloatingChatUsable } from './window/floating-chat-route.ts'

/** Begins a new chat with an agent: over the page where that is possible, else on the chat page. */
export function useChatWithAgent(): (agentId: string) => void {
  const { push } = useNavigationActions()
  const chatPage = useWorkspacePaths().chat()
  const floats = useIsFloatingChatUsable()
  return (agentId) => {
    const chat = useChatStore.getState()
    chat?.setSelectedAgentId(agentId)
    chat?.setSelectedProjectId(null)
    chat?.setActiveSession(null)
    if (floats) chat?.setOpen(true)
    else push(chatPage)
  }
}
