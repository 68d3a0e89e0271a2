import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import type { ChatMessage, ChatQuickAction, ChatWakeup, PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { ChatAnnotations } from './chat-annotations.ts'

export interface ChatMessageListProps {
  /** The loaded messages, oldest first. Queued messages aren't included. */
  messages: readonly ChatMessage[]
  pendingTask?: PendingChatTask | undefined
  /** The availability of the agent's runtime. */
  availability?: AgentAvailability | undefined
  /** False while the list is being hidden. It then no longer scrolls automatically. */
  active?: boolean
  /** The chat's id. A chat that was already shown before appears without a delay. */
  revealKey?: string | null
  enterTransition?: 'next' | 'prev' | 'fade' | null
  onRevealed?: (() => void) | undefined
  /**
   * The index of the first message. It decreases by the number of older messages that were loaded, so that the visible
   * rows keep their position.
   */
  firstItemIndex?: number
  hasOlderMessages?: boolean
  isFetchingOlderMessages?: boolean
  onLoadOlderMessages?: (() => void) | undefined
  /** Changes the text of messages before they are displayed or copied. */
  transformContent?: ((text: string) => string) | undefined
  /**
   * Sends a suggested prompt. Until a returned promise is settled, no other one can be sent. Omit it to hide the
   * suggestions.
   */
  onQuickAction?: ((action: ChatQuickAction) => unknown) | undefined
  quickActionsDisabled?: boolean
  /** Requests new suggestions for a message. If the returned promise rejects, an error is shown. */
  onRegenerateQuickActions?: ((message: ChatMessage) => unknown) | undefined
  /** The id of the message for which suggestions are being generated. */
  quickActionsPendingMessageId?: string | null
  annotations?: ChatAnnotations | undefined
  wakeups?: readonly ChatWakeup[]
}
