/*
 * Draws the floating chat as a section with a header above the conversation, and connects the
 * hooks that control it. The store holds whether the window is open and expanded, the chat
 * controller holds the conversation, and the layout hooks supply size, position and the space
 * taken by the on-screen keyboard. These meet in two values: the inline `style`, and `isVisible`,
 * which starts the opening and closing transitions through `data-state`. In narrow windows it
 * fills the width and has no handles, expand button or close button.
 */
import { chatActivity } from '@quorvel/core/chat/chat-sessions.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { Maximize2, Minimize2, Minus, Plus, X } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, type CSSProperties } from 'react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { useChatContextItems } from '../composer/use-chat-context-items.ts'
import { useChatInputFocus } from '../composer/use-chat-input-focus.ts'
import { useChatController } from '../sending/use-chat-controller.ts'
import { SessionDropdown } from '../sessions/session-dropdown.tsx'
import { AgentDropdown } from './agent-dropdown.tsx'
import { ChatConversation } from './chat-conversation.tsx'
import { ChatResizeHandles } from './chat-resize-handles.tsx'
import { useChatOpenReveal } from './use-chat-open-reveal.ts'
import { useChatResize } from './use-chat-resize.ts'
import { useChatWindowAnchor } from './use-chat-window-anchor.ts'
import { useVisualViewportKeyboard } from './use-visual-viewport-keyboard.ts'
import { writeInComposer } from './write-in-composer.ts'

const logger = createLogger('chat-window')

/**
 * The gap in pixels below the window. With a keyboard on the screen it is also kept above the
 * window.
 */
const EDGE_MARGIN = 8

interface ChatWindowProps {
  /**
   * True if the user has just opened the window. If it was already open when the page loaded, it must not take the
   * focus.
   */
  hasJustOpened?: boolean
}

/** The floating chat window. It stays mounted while it is closed, so that its composer keeps its state. */
export default function ChatWindow({ hasJustOpened = false }: ChatWindowProps) {
  const { t } = useT('chat')
  const isNarrow = useIsMobile()
  // Shared by the hooks for size, position and focus, so it has to be attached to the section
  // below. The size hook measures the parent of this element.
  const windowRef = useRef<HTMLElement>(null)
  const isOpen = useChatStore((state) => state.isOpen)
  const isExpanded = useChatStore((state) => state.isExpanded)
  const newChatRequest = useChatStore((state) => state.newChatRequest)
  const chat = useChatController({ isActive: isOpen })
  const { activeSessionId, currentSession, pendingTaskId, focusInputRequest } = chat

  // Has to come before the anchor hook, which takes the width and the drag state from it.
  const { renderWidth, renderHeight, isAtMax, boundsReady, isDragging, toggleExpand, startDrag } =
    useChatResize(windowRef)
  // Anchoring is active just for an open window that isn't narrow. A narrow one ignores `right`
  // and uses 0.
  const right = useChatWindowAnchor(windowRef, isOpen && !isNarrow, renderWidth, isDragging)
  const keyboard = useVisualViewportKeyboard()
  const { contentReady, markContentReady } = useChatOpenReveal(isOpen)
  const { focusRequest, requestInputFocus } = useChatInputFocus(isOpen, windowRef, newChatRequest)
  const contextItems = useChatContextItems(chat.wsId, isOpen)
  // `isOpen` is what the user wants, and `isVisible` is what can be shown. A window that isn't
  // expanded also waits until its container has been measured, because its size is limited by
  // fallback values before that.
  const isVisible = isOpen && (isExpanded || boundsReady) && contentReady

  const place = { sessionId: activeSessionId, pendingTaskId }
  // An effect event reads the values of the latest render. The unmount entry therefore names the
  // chat that is open at the end and not the one at mount, and the effect below can keep its empty
  // dependency list.
  const logLife = useEffectEvent((mounted: boolean) => {
    if (mounted) logger.info('ChatWindow mount', { ...place, isOpen, agentId: chat.selectedAgentId, wsId: chat.wsId })
    else logger.info('ChatWindow unmount', place)
  })
  useEffect(() => {
    logLife(true)
    return () => logLife(false)
  }, [])

  const setOpen = (open: boolean) => useChatStore.getState()?.setOpen(open)
  // Just closes the window. Unlike `close`, it doesn't dismiss the chat from the bottom bar, so
  // the user can get back to it there.
  const minimize = () => {
    logger.info('minimize (close)', place)
    setOpen(false)
  }
  const close = () => {
    logger.info('close', place)
    setOpen(false)
    // Removes the chat's button from the bottom bar until the chat has new activity.
    if (currentSession) useChatStore.getState()?.dismissChatFromBar(currentSession.id, chatActivity(currentSession))
  }

  // Without a reported keyboard nothing is covered, so the offset is 0.
  const bottom = keyboard?.occludedBottom ?? 0
  // A narrow window takes the whole visible height and sits directly on the keyboard. Otherwise
  // the height is limited: with a keyboard that covers 300 pixels and leaves 500 visible, `bottom`
  // is 308 and `maxHeight` is 484, which leaves 8 pixels at both ends.
  const style: CSSProperties = isNarrow
    ? { right: 0, bottom, width: '100%', height: keyboard?.viewportHeight ?? '100%' }
    : {
        right,
        bottom: bottom + EDGE_MARGIN,
        width: renderWidth,
        height: renderHeight,
        maxHeight: keyboard ? keyboard.viewportHeight - 2 * EDGE_MARGIN : undefined,
      }
  // The same condition as in `toggleExpand`, so that the icon and its label match what a click
  // will do. Change both together.
  const isLarge = isExpanded || isAtMax
  // `inert` follows `isOpen`, while the look follows `isVisible`. Transitions are off during a
  // drag, because an animated width or height would lag behind the pointer. The focus request
  // passed to the conversation is a sum, so a rise in either counter changes it, and a window that
  // the user has just opened starts one higher than one that was open on load.
  return (
    <section
      ref={windowRef}
      aria-label={t(($) => $.page.title)}
      data-qv="chat-window"
      data-state={isVisible ? 'open' : 'closed'}
      inert={!isOpen}
      aria-hidden={!isOpen || undefined}
      style={style}
      // Takes the focus when a text is pressed, so that no letter acts on the page.
      tabIndex={-1}
      {...writeInComposer}
      className={cn(
        '@container absolute z-30 flex origin-bottom-right flex-col overflow-hidden bg-page-canvas outline-none',
        !isNarrow && 'rounded-popover border border-surface-border shadow-floating',
        'ease-out data-[state=closed]:pointer-events-none data-[state=closed]:translate-y-2 data-[state=closed]:opacity-0',
        !isNarrow && 'data-[state=closed]:scale-96',
        isDragging
          ? 'transition-none'
          : 'transition-[opacity,scale,translate,width,height] [transition-duration:var(--duration-fast),var(--duration-fast),var(--duration-fast),300ms,300ms] motion-reduce:transition-none',
        'data-[state=closed]:[transition-duration:var(--duration-micro),var(--duration-micro),var(--duration-micro),0ms,0ms] data-[state=closed]:ease-in',
      )}
    >
      {!isNarrow && <ChatResizeHandles onDragStart={startDrag} />}
      <header className="flex h-11 flex-none items-center justify-between gap-2 border-b border-border px-2">
        <div className="flex min-w-0 items-center gap-0.5">
          <IconButton label={t(($) => $.window.new_chat_tooltip)} onClick={chat.handleNewChat}>
            <Plus size={16} />
          </IconButton>
          <SessionDropdown
            sessions={chat.sessions}
            agents={chat.agents}
            activeSessionId={activeSessionId}
            onSelectSession={(session) => {
              // The session is selected first, and then the focus is requested, so that the user
              // can go on typing in the chosen chat.
              chat.handleSelectSession(session)
              requestInputFocus()
            }}
            onArchiveSession={(session) => {
              // The selection moves on before the archive request is made, while the list still
              // holds the session.
              chat.advanceSelectionAfterArchive(session)
              chat.archiveSession(session.id)
            }}
          />
        </div>
        <div className="flex flex-none items-center gap-0.5">
          {!isNarrow && (
            <IconButton
              label={isLarge ? t(($) => $.window.restore_tooltip) : t(($) => $.window.expand_tooltip)}
              onClick={toggleExpand}
            >
              {isLarge ? <Minimize2 size={16} /> : <Maximize2 size={16} />}
            </IconButton>
          )}
          <IconButton
            label={t(($) => $.window.minimize_tooltip)}
            shortcut={<ActionShortcutKeycaps action="toggleChat" />}
            onClick={minimize}
          >
            <Minus size={16} />
          </IconButton>
          {!isNarrow && (
            <IconButton label={t(($) => $.window.close_tooltip)} onClick={close}>
              <X size={16} />
            </IconButton>
          )}
        </div>
      </header>
      <ChatConversation
        chat={chat}
        isOpen={isOpen}
        focusRequest={focusInputRequest + focusRequest + Number(hasJustOpened)}
        leftAdornment={
          <AgentDropdown
            agents={chat.availableAgents}
            activeAgent={chat.activeAgent}
            userId={chat.userId}
            onSelect={chat.handleSelectAgent}
          />
        }
        contextItems={contextItems}
        onReady={markContentReady}
      />
    </section>
  )
}
