import type { ChatSession } from '@quorvel/core/types/chat.ts'

type ProjectContextPlan =
  | { kind: 'awaitSession' }
  | { kind: 'detachCurrent'; sessionId: string }
  | { kind: 'startFreshChat'; agentId: string; projectId: string }
  | { kind: 'setDraftProject'; projectId: string | null }

interface ProjectContextChange {
  activeSessionId: string | null
  /** Undefined while the open chat's record is loading. */
  currentSession: ChatSession | undefined
  targetProjectId: string | null
}

/**
 * Determines what happens when the user selects another project. An existing chat can only lose its project, so any
 * other selection starts a new chat.
 */
export function planProjectContextChange(change: ProjectContextChange): ProjectContextPlan {
  const { activeSessionId, currentSession, targetProjectId: projectId } = change
  if (!activeSessionId) return { kind: 'setDraftProject', projectId }
  if (!currentSession) return { kind: 'awaitSession' }
  if (projectId === null) return { kind: 'detachCurrent', sessionId: activeSessionId }
  return { kind: 'startFreshChat', agentId: currentSession.agent_id, projectId }
}
