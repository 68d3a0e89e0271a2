import type { FileAttachment } from './comment.ts'

/** A conversation between the user and one agent. */
export interface ChatSession {
  id: string
  workspace_id?: string
  agent_id: string
  project_id?: string | null
  /** May be empty. */
  title: string
  /** Any other value than "archived" counts as active. */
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
  /** Defaults to "message". Can also be "wakeup", "no_response", "onboarding_opening" or "onboarding_kickoff". */
  message_kind?: string
  /** For a user message, the run that it started or joined. For an assistant's message, the run that wrote it. */
  task_id?: string | null
  wakeup_id?: string
  attachments?: FileAttachment[]
  failure_reason?: string | null
  elapsed_ms?: number | null
  quick_actions?: ChatQuickAction[]
  created_at: string
}

/** Identifies the oldest loaded message. The next page ends before it. */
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

/** A scheduled follow-up by an agent in a chat. */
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
  /** The run that created the wakeup. */
  source_task_id?: string | null
  /** The latest run that the wakeup has started. */
  last_task_id?: string | null
  last_task_status?: string | null
  last_error?: string | null
  end_reason?: string | null
  ended_at?: string | null
  created_at?: string
}

/** A message that waits until the current one has been answered. */
export interface QueuedChatTask {
  task_id: string
  status: string
  created_at: string
  message_id?: string
  content?: string
  wakeup_id?: string
}

/** The current or next run, and the queue behind it. Empty if nothing is pending. */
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

/** The text of a cancelled message, stored on the server until a composer has restored it. */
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
