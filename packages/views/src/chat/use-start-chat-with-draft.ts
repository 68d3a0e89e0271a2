import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { DRAFT_NEW_SESSION } from '@quorvel/core/chat/chat-draft-store.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import { canAssignAgent } from '../issues/pickers/can-assign-agent.ts'
import { useNavigationActions } from '../navigation/navigation-context.tsx'

/**
 * Returns a function that opens a new chat with a prepared message. Returns null if the user has no agent, so that the
 * caller can hide its button.
 */
export function useStartChatWithDraft(): ((draft: string) => void) | null {
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: agents } = useQuery(agentListOptions(ws))
  const selectedId = useChatStore((state) => state.selectedAgentId)
  const usable = agents?.filter((agent) => !agent.archived_at && canAssignAgent(agent, userId, role)) ?? []
  const agentId = (usable.find(({ id }) => id === selectedId) ?? usable[0])?.id
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  const start = useCallback(
    (draft: string) => {
      if (agentId === undefined) return
      const chat = useChatStore.getState()
      // Added below a message that the person has already begun, unless that contains it already.
      if (!chat?.inputDrafts[DRAFT_NEW_SESSION]?.includes(draft)) chat?.appendToInputDraft(DRAFT_NEW_SESSION, draft)
      push(`${paths.chat()}?agent=${encodeURIComponent(agentId)}`)
    },
    [agentId, push, paths],
  )
  return agentId === undefined ? null : start
}
