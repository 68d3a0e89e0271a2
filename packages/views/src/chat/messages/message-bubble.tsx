/*
 * Decides how one row of the conversation looks. A wakeup message becomes a divider, a user's
 * message becomes a bubble on the right, and everything else is drawn as the agent's reply, even
 * if the row has no message yet. For a reply, ids that concern the whole list are turned into
 * flags for this row, and cards for the wakeups that its run created follow below.
 */
import type { ChatMessage, ChatQuickAction, ChatWakeup } from '@quorvel/core/types/chat.ts'
import { AttachmentList } from '../../issues/timeline/thread/attachment-list.tsx'
import { RichContent } from '../../rich-content/rich-content.tsx'
import { ChatWakeupCards } from '../wakeups/chat-wakeup-cards.tsx'
import { ChatWakeupDivider } from '../wakeups/chat-wakeup-divider.tsx'
import { AssistantMessage } from './assistant-message.tsx'
import { isAnnotatableChatMessage, type ChatRenderItem } from './chat-rows.ts'
import type { TransformContent } from './turn-timeline.ts'

export interface MessageBubbleProps {
  item: ChatRenderItem
  /** True if the chat is waiting for the row's run. */
  isPending: boolean
  transformContent?: TransformContent | undefined
  onQuickAction?: ((action: ChatQuickAction) => unknown) | undefined
  quickActionsDisabled: boolean
  onRegenerateQuickActions?: ((message: ChatMessage) => unknown) | undefined
  latestAssistantMessageId?: string | undefined
  quickActionsPendingMessageId?: string | null | undefined
  starterCardsMessageId?: string | undefined
  /** Whether the user can annotate replies. */
  annotatable: boolean
  /** The wakeup that started the row's run. */
  wakeup?: ChatWakeup | undefined
  /** The wakeups that the row's run has created. */
  createdWakeups?: readonly ChatWakeup[] | undefined
}

/** Renders the content of one row in the message list. */
export function MessageBubble(props: MessageBubbleProps) {
  const { item, isPending, createdWakeups, transformContent, onQuickAction, quickActionsDisabled } = props
  const { message } = item
  // The kind is checked before the role, so a wakeup message is drawn as a divider whatever role
  // it has.
  if (message?.message_kind === 'wakeup') return <ChatWakeupDivider message={message} wakeup={props.wakeup} />
  if (message?.role === 'user') return <MemberMessage message={message} />
  // A row without a message must not match. Without the first check, its missing id would equal an
  // id prop that is also undefined, and the row would get starter cards or a pending state.
  const isOne = (id: string | null | undefined) => message !== undefined && message.id === id
  return (
    <>
      <AssistantMessage
        taskId={item.taskId}
        message={message}
        isPending={isPending}
        transformContent={transformContent}
        onQuickAction={onQuickAction}
        quickActionsDisabled={quickActionsDisabled}
        onRegenerateQuickActions={props.onRegenerateQuickActions}
        canRegenerateQuickActions={isOne(props.latestAssistantMessageId)}
        quickActionsPending={isOne(props.quickActionsPendingMessageId)}
        showStarterCards={isOne(props.starterCardsMessageId)}
        sourceId={message && props.annotatable && isAnnotatableChatMessage(message) ? message.id : undefined}
      />
      {createdWakeups && <ChatWakeupCards wakeups={createdWakeups} />}
    </>
  )
}

/**
 * `min-w-0` lets the bubble shrink below the width of its longest word, so that `wrap-break-word`
 * can break a long URL instead of letting it widen the row.
 */
const MemberMessage = ({ message: { content, attachments } }: { message: ChatMessage }) => (
  <div className="flex justify-end">
    <div
      data-qv="chat-bubble"
      className="max-w-4/5 min-w-0 rounded-xl rounded-br-xs bg-secondary px-3.5 py-2 wrap-break-word"
    >
      <RichContent content={content} attachments={attachments} density="compact" />
      <AttachmentList attachments={attachments} content={content} className="mt-2" />
    </div>
  </div>
)
