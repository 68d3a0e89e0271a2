import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import type { ChatMessage, ChatQuickAction, ChatWakeup, PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { ChatAnnotations } from './chat-annotations.ts'

export interface ChatMessageListProps {
  /** The loaded messages, the oldest first, without those that wait in the queue. */
  messages: readonly ChatMessage[]
  pendingTask?: PendingChatTask | undefined
  /** Of the agent's runtime. */
  availability?: AgentAvailability | undefined
  /** False while the list is leaving the screen: it no longer scrolls by itself then. */
  active?: boolean
  /** The session's id. A conversation that was shown before appears at once. */
  revealKey?: string | null
  enterTransition?: 'next' | 'prev' | 'fade' | null
  onRevealed?: (() => void) | undefined
  /** Falls by the number of messages that are loaded above, so that the visible rows stay in place. */
  firstItemIndex?: number
  hasOlderMessages?: boolean
  isFetchingOlderMessages?: boolean
  onLoadOlderMessages?: (() => void) | undefined
  /** Applied to texts before they are shown or copied. */
  transformContent?: ((text: string) => string) | undefined
  /** Sends the prompt. Until a returned promise settles, no other can be sent. Without it, no suggestions are shown. */
  onQuickAction?: ((action: ChatQuickAction) => unknown) | undefined
  quickActionsDisabled?: boolean
  /** A returned promise that is rejected is reported. */
  onRegenerateQuickActions?: ((message: ChatMessage) => unknown) | undefined
  /** The message whose suggestions are being made. */
  quickActionsPendingMessageId?: string | null
  annotations?: ChatAnnotations | undefined
  wakeups?: readonly ChatWakeup[]
}
