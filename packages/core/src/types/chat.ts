import type { FileAttachment } from './comment.ts'

/** One conversation of the user with one agent. */
export interface ChatSession {
  id: string
  workspace_id?: string
  agent_id: string
  project_id?: string | null
  /** May be empty. */
  title: string
  /** Anything but "archived" counts as active. */
  status?: string
  pinned?: boolean
  has_unread?: boolean
  unread_count?: number
  last_message?: ChatMessageSummary | null
  created_at: string
  updated_at?: string
}

export interface ChatMessageSummary {
  role: ChatMessage['role']
  content: string
  created_at: string
  failure_reason?: string | null
  message_kind?: string
}

export interface ChatQuickAction {
  label: string
  prompt: string
  primary?: boolean
}

export interface ChatMessage {
  id: string
  chat_session_id: string
  role: 'user' | 'assistant'
  content: string
  /** "message" when absent; also "wakeup", "no_response", "onboarding_opening" and "onboarding_kickoff". */
  message_kind?: string
  /** The run that a user message started or joined, or that wrote an assistant's. */
  task_id?: string | null
  wakeup_id?: string
  attachments?: FileAttachment[]
  failure_reason?: string | null
  elapsed_ms?: number | null
  quick_actions?: ChatQuickAction[]
  created_at: string
}

/** Names the oldest message that is loaded; the next page ends before it. */
export interface ChatCursor {
  created_at: string
  id: string
}

export interface ChatMessagesPage {
  messages: ChatMessage[]
  limit: number
  has_more: boolean
  next_cursor: ChatCursor | null
}

/** An agent's promise in a chat to come back. */
export interface ChatWakeup {
  id: string
  chat_session_id: string
  /** "at", "check" or "condition". */
  kind: string
  /** "active", "fired", "expired", "failed" or "cancelled". */
  status: string
  title?: string
  fire_at?: string | null
  expires_at?: string | null
  next_eval_at?: string | null
  interval_seconds?: number | null
  last_check_note?: string | null
  /** The run that has set it. */
  source_task_id?: string | null
  /** The latest run that it has started. */
  last_task_id?: string | null
  last_task_status?: string | null
  last_error?: string | null
  end_reason?: string | null
  ended_at?: string | null
  created_at?: string
}

/** A message that waits until the running one is answered. */
export interface QueuedChatTask {
  task_id: string
  status: string
  created_at: string
  message_id?: string
  content?: string
  wakeup_id?: string
}

/** The run that answers now or next, and what waits behind it. Without fields, nothing is pending. */
export interface PendingChatTask {
  task_id?: string
  status?: string
  created_at?: string
  wait_reason?: string | null
  supports_queue?: boolean
  can_supplement?: boolean
  message_id?: string
  content?: string
  queued_tasks?: QueuedChatTask[]
}

/** The text of a cancelled message, kept by the server until the composer has it back. */
export interface ChatDraftRestore {
  id: string
  chat_session_id: string
  content: string
  attachments?: FileAttachment[]
}

/** An agent on the quick-agent bar. */
export interface PinnedChatAgent {
  agent_id: string
  position: number
}
