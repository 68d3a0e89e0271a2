import { useT } from '@quorvel/core/lib/use-t.ts'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { ChatBar } from '../../chat/sessions/chat-bar.tsx'
import { useIsFloatingChatUsable } from '../../chat/window/floating-chat-route.ts'

/** The strip of the frame under the page. */
// placeholder: work that waits for an offline machine
export function AppBottomBar() {
  const { t } = useT('layout')
  const isNarrow = useIsMobile()
  const hasChat = useIsFloatingChatUsable()
  return (
    !isNarrow && (
      <footer
        aria-label={t(($) => $.bottom_bar.label)}
        data-slot="app-bottom-bar"
        data-qv="bottom-bar"
        className="flex h-8 flex-none items-center justify-between pr-3.5 pl-1.5"
      >
        {hasChat && <ChatBar />}
      </footer>
    )
  )
}
