import type { ConversationStarterRequest, RestoreDraftRequest, SendChat } from '@quorvel/core/chat/chat-controller.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { ReactNode } from 'react'
import type { MentionItem } from '../../editor/extensions/mention/mention-item.ts'
import type { ChatAnnotations } from '../messages/chat-annotations.ts'

export interface ChatInputProps {
  onSend: SendChat
  onStop?: (() => void) | undefined
  /** A run of the chat is at work or about to start. */
  isRunning?: boolean
  allowSubmitWhileRunning?: boolean
  /** The run takes further messages while it works. */
  canSteerWhileRunning?: boolean | undefined

  disabled?: boolean
  noAgent?: boolean
  agentArchived?: boolean
  agentAccessRevoked?: boolean
  agentRuntimeRequired?: boolean
  agentName?: string | undefined
  /** The window around the composer is closed. */
  hidden?: boolean
  uploadEnabled?: boolean

  restoreDraftRequest?: RestoreDraftRequest | null
  onRestoreDraftApplied?: (() => void) | undefined
  conversationStarterRequest?: ConversationStarterRequest | null
  onConversationStarterApplied?: (() => void) | undefined

  projects?: readonly Project[]
  projectId?: string | null
  /** Without it, no project can be chosen. */
  onProjectChange?: ((projectId: string | null) => void) | undefined
  projectContextUnsupported?: boolean
  isProjectUpdating?: boolean

  leftAdornment?: ReactNode
  contextItems?: readonly MentionItem[]
  /** The issue or project that the person looks at. */
  pageContext?: MentionItem | undefined
  /** Every new value but 0 moves the focus into the editor. */
  focusRequest?: number
  annotations?: ChatAnnotations | undefined

  /** Default: the open session, or the draft of the chat that is not created yet. */
  draftKeyOverride?: string | undefined
  editorKeyOverride?: string | undefined
}
