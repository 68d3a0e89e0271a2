import type { ConversationStarterRequest, RestoreDraftRequest, SendChat } from '@quorvel/core/chat/chat-controller.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { ReactNode } from 'react'
import type { MentionItem } from '../../editor/extensions/mention/mention-item.ts'
import type { ChatAnnotations } from '../messages/chat-annotations.ts'

export interface ChatInputProps {
  onSend: SendChat
  onStop?: (() => void) | undefined
  /** True while the agent is running or about to start. */
  isRunning?: boolean
  allowSubmitWhileRunning?: boolean
  /** True if the agent can receive further messages while it is running. */
  canSteerWhileRunning?: boolean | undefined

  disabled?: boolean
  noAgent?: boolean
  agentArchived?: boolean
  agentAccessRevoked?: boolean
  agentRuntimeRequired?: boolean
  agentName?: string | undefined
  /** True while the chat window is closed. */
  hidden?: boolean
  uploadEnabled?: boolean

  restoreDraftRequest?: RestoreDraftRequest | null
  onRestoreDraftApplied?: (() => void) | undefined
  conversationStarterRequest?: ConversationStarterRequest | null
  onConversationStarterApplied?: (() => void) | undefined

  projects?: readonly Project[]
  projectId?: string | null
  /** Called when the user selects a project. Omit it if that isn't possible. */
  onProjectChange?: ((projectId: string | null) => void) | undefined
  projectContextUnsupported?: boolean
  isProjectUpdating?: boolean

  leftAdornment?: ReactNode
  contextItems?: readonly MentionItem[]
  /** The issue or project on the current page, which the user can attach. */
  pageContext?: MentionItem | undefined
  /** Focuses the editor each time this number changes. 0 does nothing. */
  focusRequest?: number
  annotations?: ChatAnnotations | undefined

  /** The key of the draft. Defaults to the open chat's id, or to the draft of a new chat. */
  draftKeyOverride?: string | undefined
  editorKeyOverride?: string | undefined
}
