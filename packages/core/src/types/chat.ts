export interface ChatSession {
  id: string
  workspace_id?: string
  agent_id: string
  title: string
  pinned_at?: string | null
  archived_at?: string | null
  unread_count?: number
  last_message?: string | null
  last_message_at?: string | null
  created_at: string
  updated_at?: string
}

export interface ChatMessage {
  id: string
  chat_session_id: string
  role: 'user' | 'assistant'
  content: string
  kind?: string
  task_id?: string | null
  quick_actions?: { label: string; prompt: string }[]
  created_at: string
}
