import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import type { DocFolder, DocSummary } from '@quorvel/core/api/endpoints/docs.ts'
import { canDeleteDoc } from '@quorvel/core/docs/can-delete-doc.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'

/** Returns a function that checks whether the current user may delete a document or folder. */
export function useCanDeleteDoc(): (item: DocSummary | DocFolder) => boolean {
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: agents } = useQuery(agentListOptions(ws))
  return useCallback((item) => canDeleteDoc(item, userId, role, agents ?? []), [userId, role, agents])
}
