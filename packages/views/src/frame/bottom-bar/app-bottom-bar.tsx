/*
 * Renders a footer with up to two independent parts: the agent status, which guests do not get,
 * and the chat bar, which depends on whether the floating chat is usable.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { ChatBar } from '../../chat/sessions/chat-bar.tsx'
import { useIsFloatingChatUsable } from '../../chat/window/floating-chat-route.ts'
import { TeamStatus } from './team-status.tsx'

/** The bar below the page, with the state of the agents and the button for the floating chat. */
export function AppBottomBar() {
  const { t } = useT('layout')
  const wsId = useWorkspaceId()
  const isNarrow = useIsMobile()
  const isGuest = useIsGuest(wsId)
  const hasChat = useIsFloatingChatUsable()
  // Evaluates to false, which React renders as nothing, for an empty workspace id or a narrow
  // screen. The hooks stay above this condition because their order must not change between
  // renders.
  return (
    wsId !== '' &&
    !isNarrow && (
      <footer
        aria-label={t(($) => $.bottom_bar.label)}
        data-slot="app-bottom-bar"
        data-qv="bottom-bar"
        className="flex h-8 flex-none items-center justify-between gap-2 pr-3.5 pl-1.5 select-none"
      >
        {!isGuest && <TeamStatus wsId={wsId} />}
        {hasChat && <ChatBar />}
      </footer>
    )
  )
}
