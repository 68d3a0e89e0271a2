/*
 * Shows a round launcher button while the window is narrow and the chat is closed, and fades it in
 * and out as that changes. Two queries supply its state: the sessions give the unread count, and
 * the pending tasks tell whether an agent is working. Both feed the label, the colour and the dot.
 * A click goes to the chat store, whose `isOpen` then hides the button again.
 */
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { hasPendingChatTasksOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { countUnreadChatSessions } from '@quorvel/core/chat/unread.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { useQuery } from '@tanstack/react-query'
import { MessageCircle } from 'lucide-react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { usePresence } from '../../popups/use-presence.ts'

const logger = createLogger('chat-window')

/** The button that opens the floating chat in narrow windows, because they have no bottom bar. */
export function ChatFab() {
  const { t } = useT('chat')
  const ws = useWorkspaceId()
  const isNarrow = useIsMobile()
  const isOpen = useChatStore((state) => state.isOpen)
  const isShown = isNarrow && !isOpen
  // Keeps the button rendered during its leaving animation, after `isShown` has become false.
  const { ref, presence } = usePresence<HTMLDivElement>(isShown)
  // This query stays enabled while the chat is open in a narrow window, whereas the next one is
  // enabled just while the button should be shown. Neither runs before the workspace ID is known.
  const { data: sessions } = useQuery({ ...chatSessionsOptions(ws), enabled: isNarrow && ws !== '' })
  const { data: pending } = useQuery({ ...hasPendingChatTasksOptions(ws), enabled: isShown && ws !== '' })
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render.
  if (!presence) return null

  const unread = countUnreadChatSessions(sessions)
  const isRunning = pending?.has_pending ?? false
  // A running task has priority over unread chats. With three unread chats and a running task, the
  // label is the running one and the dot is left out; once the task ends, the label counts 3 and
  // the dot appears.
  let label = t(($) => $.fab.default)
  if (isRunning) label = t(($) => $.fab.running)
  else if (unread > 0) label = t(($) => $.fab.unread, { count: unread })
  return (
    <div
      ref={ref}
      data-slot="chat-launcher"
      data-presence={presence}
      inert={presence === 'leaving'}
      className={cn(
        'absolute right-(--chat-launcher-inset,1rem) bottom-(--chat-launcher-inset,1rem) z-20',
        'transition-[opacity,scale] duration-(--duration-fast) ease-out motion-reduce:transition-none',
        'data-[presence=entering]:starting:scale-85 data-[presence=entering]:starting:opacity-0',
        'data-[presence=leaving]:scale-85 data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
      )}
    >
      <TooltipHint label={label} shortcut={<ActionShortcutKeycaps action="toggleChat" />} sideOffset={10}>
        <button
          type="button"
          aria-label={label}
          className={cn(
            'relative flex size-(--chat-launcher-size,2.75rem) items-center justify-center rounded-full border border-surface-border bg-surface-raised text-foreground shadow-menu hover:bg-accent',
            isRunning && 'text-brand',
          )}
          onClick={() => {
            // `toggle` opens the chat here because the button is shown while the chat is closed.
            // The wrapper is inert while it leaves, so a quick second click can't close the chat
            // again.
            logger.info('fab.click (open chat)', { unread, isRunning })
            useChatStore.getState()?.toggle()
          }}
        >
          <MessageCircle
            size={20}
            aria-hidden
            className={cn(isRunning && 'animate-breathe motion-reduce:animate-none')}
          />
          {!isRunning && unread > 0 && (
            <span
              aria-hidden
              className="absolute top-0 right-0 size-2.5 rounded-full bg-brand ring-2 ring-surface-raised"
            />
          )}
        </button>
      </TooltipHint>
    </div>
  )
}
