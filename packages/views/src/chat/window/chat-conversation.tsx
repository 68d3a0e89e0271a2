/*
 * Lays out one chat as a column, from the messages at the top through the notices and the queue to
 * the composer at the bottom. The state comes from a `ChatController` that the parent creates, and
 * what the user does goes back through the handlers of that controller. Annotations are created
 * once here and given to both the messages and the composer, so that the two work on the same
 * object. When the chat closes, the messages fade out and an empty spacer takes their place, while
 * the composer below is hidden but not unmounted.
 */
import type { ChatController } from '@quorvel/core/chat/chat-controller.ts'
import { chatQuickActionsPendingOptions, useChatWakeups } from '@quorvel/core/chat/chat-side-records.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { QueuedChatTask } from '@quorvel/core/types/chat.ts'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { ChatAppRequests } from '../../apps/requests/chat-app-requests.tsx'
import type { MentionItem } from '../../editor/extensions/mention/mention-item.ts'
import { usePresence } from '../../popups/use-presence.ts'
import { ChatInput } from '../composer/chat-input.tsx'
import { CHAT_COLUMN, CHAT_GUTTER } from '../messages/chat-column.ts'
import type { ChatMessageListProps } from '../messages/chat-message-list-props.ts'
import { useChatAnnotations } from '../messages/use-chat-annotations.ts'
import { ChatQueue } from '../sending/chat-queue.tsx'
import { ChatEmptyState } from '../starters/chat-empty-state.tsx'
import { ChatWakeupStrip } from '../wakeups/chat-wakeup-strip.tsx'
import { chatStatusBanner } from './chat-status-banner.tsx'
import { ChatWindowMessages } from './chat-window-messages.tsx'
import { CollapsibleSlot } from './collapsible-slot.tsx'
import { useMarkShownChatRead } from './use-mark-shown-chat-read.ts'
import { useQuickActionsFailureToast, useQuickActionsPendingTimeout } from './use-quick-actions-state.ts'

interface ChatConversationProps {
  chat: ChatController
  /** Whether the chat is visible. While it isn't, only the composer stays mounted, so that it keeps its text. */
  isOpen?: boolean
  focusRequest: number
  leftAdornment?: ReactNode
  contextItems?: readonly MentionItem[]
  enterTransition?: ChatMessageListProps['enterTransition']
  onReady?: () => void
}

/**
 * Shared by all renders, so that the queue gets the same array each time there is nothing queued.
 * A literal `[]` in the JSX would be a new prop value on every render.
 */
const noTasks: readonly QueuedChatTask[] = []

/** The open chat with its messages and composer. Used by the floating window and the chat page. */
export function ChatConversation(props: ChatConversationProps) {
  const { chat, isOpen = true, focusRequest, leftAdornment, contextItems, enterTransition, onReady } = props
  const { activeSessionId, activeAgent, pendingTask, handleSend } = chat
  // `presence` is still set while the messages fade out, with the value `leaving`. That is why the
  // JSX tests `presence` and not `isOpen`: with `isOpen` the messages would vanish before the fade
  // could run.
  const { ref, presence } = usePresence<HTMLDivElement>(isOpen)
  const wakeups = useChatWakeups(activeSessionId)
  // One of these four reasons is enough. The flag also turns off annotations and quick actions, so
  // a new reason added here blocks all three ways to write to the agent.
  const isComposerDisabled =
    chat.isSessionArchived || chat.isAgentArchived || chat.isAgentAccessRevoked || !chat.isAgentRuntimeBound
  const annotations = useChatAnnotations({
    sessionId: activeSessionId,
    agentName: activeAgent?.name,
    enabled: !isComposerDisabled && activeAgent !== undefined,
  })
  // Hooks can't be called conditionally, so this query and the two hooks after it also run while
  // no session is open. The marker names the message whose quick actions are pending, and further
  // down it becomes `null` if there is none.
  const { data: marker } = useQuery(chatQuickActionsPendingOptions(activeSessionId ?? ''))
  useQuickActionsPendingTimeout(activeSessionId ?? '', marker)
  useQuickActionsFailureToast(activeSessionId ?? '')
  // The component stays mounted while the window is closed, so being rendered doesn't mean that
  // the chat is seen. `isOpen` has to be passed for that reason.
  useMarkShownChatRead(chat.currentSession, isOpen)

  // Called as a plain function and not rendered as a component, because the slot below needs to
  // know whether the result is `null`. An element that renders nothing would still count as a
  // banner and keep the slot expanded.
  const banner = chatStatusBanner(chat)
  // The spacer that replaces the messages also has `flex-1`, so the composer stays at the bottom.
  // Quick actions are blocked while a task is pending, but the composer is told separately whether
  // it may submit then: a missing `supports_queue` counts as no. Revoked access blocks uploads and
  // sending queued tasks now, while editing, removing and clearing them remain connected.
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {presence ? (
        <div
          ref={ref}
          data-presence={presence}
          className="flex min-h-0 flex-1 flex-col transition-opacity duration-150 data-[presence=leaving]:opacity-0 motion-reduce:transition-none"
        >
          <ChatWindowMessages
            sessionId={activeSessionId}
            pendingTask={pendingTask}
            pendingTaskLoading={chat.pendingTaskLoading}
            availability={chat.availability}
            active={presence !== 'leaving'}
            enterTransition={enterTransition}
            onQuickAction={chat.handleQuickAction}
            quickActionsDisabled={chat.pendingTaskId !== undefined || isComposerDisabled || activeAgent === undefined}
            quickActionsPendingMessageId={marker?.message_id ?? null}
            onReady={onReady}
            annotations={annotations}
          >
            <ChatEmptyState
              agent={activeAgent}
              hasSessions={chat.sessions.length > 0}
              onPickPrompt={chat.sendConversationStarter}
            />
          </ChatWindowMessages>
        </div>
      ) : (
        <div className="flex-1" />
      )}
      <CollapsibleSlot slotKey="chat-status-banner" visible={banner !== null}>
        {banner}
      </CollapsibleSlot>
      <ChatAppRequests sessionId={activeSessionId} />
      <CollapsibleSlot slotKey="chat-wakeup-slot" visible={wakeups.some(({ status }) => status === 'active')}>
        <ChatWakeupStrip sessionId={activeSessionId} wakeups={wakeups} />
      </CollapsibleSlot>
      <div className={cn('flex-none pb-3', CHAT_GUTTER)}>
        <div className={CHAT_COLUMN}>
          <ChatQueue
            tasks={pendingTask?.queued_tasks ?? noTasks}
            wakeups={wakeups}
            headStatus={pendingTask?.status}
            onSendNow={chat.handleSendQueuedTaskNow}
            onEdit={chat.handleEditQueuedTask}
            onRemove={chat.handleRemoveQueuedTask}
            onClear={chat.handleClearQueuedTasks}
            sendNowDisabled={chat.isAgentAccessRevoked}
          />
          <ChatInput
            hidden={!isOpen}
            onSend={handleSend}
            onStop={chat.handleStop}
            restoreDraftRequest={chat.restoreDraftRequest}
            onRestoreDraftApplied={chat.handleRestoreDraftApplied}
            conversationStarterRequest={chat.conversationStarterRequest}
            onConversationStarterApplied={chat.handleConversationStarterApplied}
            uploadEnabled={chat.uploadEnabled && !chat.isAgentAccessRevoked}
            isRunning={chat.pendingTaskId !== undefined}
            allowSubmitWhileRunning={pendingTask?.supports_queue === true}
            canSteerWhileRunning={pendingTask?.can_supplement}
            disabled={isComposerDisabled}
            noAgent={chat.noAgent}
            agentArchived={chat.isAgentArchived}
            agentAccessRevoked={chat.isAgentAccessRevoked}
            agentRuntimeRequired={!chat.isAgentRuntimeBound}
            agentName={activeAgent?.name}
            projects={chat.projects}
            projectId={chat.activeProjectId}
            onProjectChange={chat.handleProjectChange}
            projectContextUnsupported={chat.projectContextUnsupported}
            isProjectUpdating={chat.isProjectUpdating}
            leftAdornment={leftAdornment}
            {...(contextItems && { contextItems })}
            pageContext={contextItems?.find(({ group }) => group === 'current')}
            focusRequest={focusRequest}
            annotations={annotations}
          />
        </div>
      </div>
    </div>
  )
}
