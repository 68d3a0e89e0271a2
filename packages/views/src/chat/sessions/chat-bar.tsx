import { chatActivity, chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { QuorvelStar } from '@quorvel/ui/components/quorvel-stars.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useLayoutEffect, useMemo, useRef, useState, type RefObject } from 'react'
import { BOTTOM_BAR_ITEM_CLASS } from '../../layout/bottom-bar-item.ts'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { AnimatedRows } from '../../popups/animated-rows.tsx'
import { ChatBarChip, SessionMark } from './chat-bar-chip.tsx'
import { ChatBarHistory } from './chat-bar-history.tsx'
import { selectChatBarSessions } from './select-chat-bar-sessions.ts'
import { usePendingChats } from './use-pending-chats.ts'

const DEFAULT_MAX_CHIPS = 3
/** The approximate width in pixels of a chat's button. */
const CHIP_WIDTH = 170
const OTHER_WIDTH = 480

const maxChipsForWidth = (width: number): number => Math.floor((width - OTHER_WIDTH) / CHIP_WIDTH)

/** Returns how many chats fit into the bar that contains the element. */
function useMaxChips(ref: RefObject<HTMLElement | null>): number {
  const [count, setCount] = useState(DEFAULT_MAX_CHIPS)
  useLayoutEffect(() => {
    const bar = ref.current?.parentElement
    if (!bar) return undefined
    const measure = () => {
      if (bar.clientWidth > 0) setCount(maxChipsForWidth(bar.clientWidth))
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(bar)
    return () => sizes.disconnect()
  }, [ref])
  return count
}

const noSessions: readonly ChatSession[] = []

const chipMotion = cn(
  'min-w-0',
  'transition-[width,opacity,scale] duration-(--duration-fast) ease-out [interpolate-size:allow-keywords] motion-reduce:transition-none',
  'not-data-[presence=present]:overflow-clip',
  'data-[presence=entering]:starting:w-0 data-[presence=entering]:starting:scale-95 data-[presence=entering]:starting:opacity-0',
  'data-[presence=leaving]:pointer-events-none data-[presence=leaving]:w-0 data-[presence=leaving]:scale-95 data-[presence=leaving]:opacity-0',
  'data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
)

/**
 * The chats at the end of the bottom bar: a button for each running, unread or open one, and buttons for starting and
 * finding chats.
 */
export function ChatBar() {
  const { t } = useT('chat')
  const ws = useWorkspaceId()
  const root = useRef<HTMLDivElement>(null)
  const maxVisible = useMaxChips(root)
  const isOpen = useChatStore((state) => state.isOpen)
  const activeSessionId = useChatStore((state) => state.activeSessionId)
  const kept = useChatStore((state) => state.chatBarKept)
  const dismissed = useChatStore((state) => state.chatBarDismissed)
  const { data: sessions = noSessions } = useQuery(chatSessionsOptions(ws))
  const pending = usePendingChats(ws)
  const runningSessionIds = useMemo(() => new Set(pending.keys()), [pending])
  const openSessionId = isOpen ? activeSessionId : null
  const { visible, overflow } = useMemo(
    () => selectChatBarSessions({ sessions, runningSessionIds, openSessionId, kept, dismissed, maxVisible }),
    [sessions, runningSessionIds, openSessionId, kept, dismissed, maxVisible],
  )

  useEffect(() => {
    if (openSessionId) useChatStore.getState()?.keepChatInBar(openSessionId)
  }, [openSessionId])

  const openChat = ({ id, agent_id }: ChatSession) => {
    const chat = useChatStore.getState()
    if (!chat) return
    if (agent_id !== chat.selectedAgentId) chat.setSelectedAgentId(agent_id)
    chat.keepChatInBar(id)
    chat.setActiveSession(id)
    chat.setOpen(true)
    chat.focusComposer()
  }
  const closeChip = (session: ChatSession, isShown: boolean) => {
    const chat = useChatStore.getState()
    if (isShown) chat?.setOpen(false)
    chat?.dismissChatFromBar(session.id, chatActivity(session))
  }
  const isNewChatOpen = isOpen && !visible.some(({ open }) => open)
  return (
    <div ref={root} data-slot="chat-bar" className="ml-auto flex min-w-0 items-center gap-0.5">
      <AnimatedRows items={visible} keyOf={({ session }) => session.id} rowClass={chipMotion}>
        {(item) => (
          <ChatBarChip
            item={item}
            onToggle={() => {
              if (item.open) useChatStore.getState()?.setOpen(false)
              else openChat(item.session)
            }}
            onClose={() => closeChip(item.session, item.open)}
          />
        )}
      </AnimatedRows>
      {overflow.length > 0 && (
        <DropdownMenu>
          <DropdownMenuTrigger
            aria-label={t(($) => $.bar.more, { count: overflow.length })}
            className={cn(BOTTOM_BAR_ITEM_CLASS, 'tabular-nums')}
          >
            +{overflow.length}
          </DropdownMenuTrigger>
          <DropdownMenuContent side="top" align="end" sideOffset={8} className="max-w-72 min-w-48">
            {overflow.map((item) => (
              <DropdownMenuItem
                key={item.session.id}
                data-chat-anchor-trigger=""
                onClick={() => openChat(item.session)}
              >
                <SessionMark item={item} />
                <span className="truncate">{item.session.title || t(($) => $.window.untitled)}</span>
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
      {visible.length > 0 && <span aria-hidden className="mx-1 h-3.5 w-px flex-none bg-border" />}
      <TooltipHint label={t(($) => $.window.new_chat_tooltip)} shortcut={<ActionShortcutKeycaps action="newChat" />}>
        <button
          type="button"
          data-chat-anchor="new"
          aria-pressed={isNewChatOpen}
          className={BOTTOM_BAR_ITEM_CLASS}
          onClick={() => {
            const chat = useChatStore.getState()
            if (isNewChatOpen) chat?.setOpen(false)
            else chat?.startNewChat()
          }}
        >
          <QuorvelStar />
          {t(($) => $.fab.default)}
        </button>
      </TooltipHint>
      <ChatBarHistory sessions={sessions} runningSessionIds={runningSessionIds} onSelect={openChat} />
    </div>
  )
}
