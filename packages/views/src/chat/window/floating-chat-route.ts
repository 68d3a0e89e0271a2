import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useNavigation } from '../../navigation/navigation-context.tsx'

/** Whether the floating chat is hidden on a page. It is hidden on the chat page, which shows the same chat. */
export const isFloatingChatRouteSuppressed = (pathname: string, chatPath: string): boolean =>
  isPathWithin(pathname, chatPath)

/** Whether the floating chat can be opened here. Guests have no chats. */
export function useIsFloatingChatUsable(): boolean {
  const { pathname } = useNavigation()
  const chatPath = useWorkspacePaths().chat()
  const isEnabled = useChatStore((state) => state.floatingChatEnabled)
  const isGuest = useIsGuest(useWorkspaceId())
  return isEnabled && !isGuest && !isFloatingChatRouteSuppressed(pathname, chatPath)
}
