import type { AgentAvailability } from '../agents/presence.ts'
import type { Agent } from '../types/agent.ts'
import type { ChatSession, PendingChatTask } from '../types/chat.ts'
import type { FileAttachment } from '../types/comment.ts'
import type { Project } from '../types/project.ts'

/** Clears from the composer what was sent. Runs at most once for each send. */
export type CommitChatInput = (options?: {
  /** Further drafts that held the same text, such as that of the chat that the send created. */
  extraDraftKeys?: readonly string[]
  /** Default true. False when the person has moved to another chat, whose text the editor shows by now. */
  clearEditor?: boolean
}) => void

/** Resolves to false when nothing was sent, or when the message was stopped at once: the composer keeps or gets back its draft then. */
export type SendChat = (
  content: string,
  attachmentIds?: string[],
  commitInput?: CommitChatInput,
  draftAttachments?: FileAttachment[],
  options?: { queue?: boolean },
) => Promise<boolean>

/** A cancelled prompt that is offered to the composer of its chat. */
export interface RestoreDraftRequest {
  id: string
  sessionId: string
  content: string
  attachments: FileAttachment[]
  /** Set when the server holds the prompt until a composer has it. */
  serverRestoreId?: string
}

/** A prompt picked in an empty chat, to be sent by the composer. */
export interface ConversationStarterRequest {
  /** New for each pick. */
  id: number
  content: string
}

/** Where the selection went when the open chat was archived. */
export interface ChatSelectionMove {
  moved: boolean
  target: ChatSession | null
  direction: 'next' | 'prev' | null
}

/** The state and operations of the open chat, shared by the floating window and the chat page. */
export interface ChatController {
  wsId: string
  userId: string | undefined

  /** None for a chat that is not created yet. */
  activeSessionId: string | null
  currentSession: ChatSession | undefined
  /** Archived ones included. */
  sessions: readonly ChatSession[]
  isSessionArchived: boolean

  activeAgent: Agent | undefined
  selectedAgentId: string | null
  agents: readonly Agent[]
  /** Those that can be picked for a chat. */
  availableAgents: readonly Agent[]
  noAgent: boolean
  isAgentArchived: boolean
  isAgentAccessRevoked: boolean
  isAgentRuntimeBound: boolean
  availability: AgentAvailability | undefined

  pendingTask: PendingChatTask | undefined
  pendingTaskId: string | undefined
  pendingTaskLoading: boolean

  handleSend: SendChat
  handleStop: () => void

  handleSendQueuedTaskNow: (taskId: string) => Promise<void>
  handleEditQueuedTask: (taskId: string) => Promise<void>
  handleRemoveQueuedTask: (taskId: string) => Promise<void>
  handleClearQueuedTasks: () => Promise<void>

  restoreDraftRequest: RestoreDraftRequest | null
  handleRestoreDraftApplied: () => void

  sendConversationStarter: (prompt: string) => void
  conversationStarterRequest: ConversationStarterRequest | null
  handleConversationStarterApplied: () => void

  handleNewChat: () => void
  handleSelectSession: (session: ChatSession) => void
  handleSelectAgent: (agent: Agent) => void
  advanceSelectionAfterArchive: (session: ChatSession) => ChatSelectionMove
  archiveSession: (sessionId: string) => void

  projects: readonly Project[]
  activeProjectId: string | null
  handleProjectChange: (projectId: string | null) => void
  projectContextUnsupported: boolean
  isProjectUpdating: boolean

  uploadEnabled: boolean
  /** Rises whenever the composer is to take the keyboard focus. */
  focusInputRequest: number
}
