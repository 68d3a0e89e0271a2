import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { useReportedChange } from '../../platform/use-reported-change.ts'

/**
 * Adds, removes or updates one skill of an agent at a time. `busyId` is the skill's id until the refetched agent
 * includes the change.
 */
export function useAgentSkillChange() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const report = useReportedChange()
  const [busyId, setBusyId] = useState<string | null>(null)
  const change = async (id: string, request: () => Promise<unknown>, failureText: string) => {
    setBusyId(id)
    const isDone = await report(request, failureText)
    if (isDone) await refreshAndWait(client, [workspaceKeys.agents(ws)])
    setBusyId(null)
  }
  return { busyId, change }
}
