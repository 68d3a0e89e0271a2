import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import type { SupplementReceipt } from '@quorvel/core/types/comment.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'

/** The agent and run of a receipt. Older servers send only the run's id. */
export function useReceiptAgentName(issueId: string, receipt: SupplementReceipt | undefined) {
  const { getActorName } = useActorName()
  const taskId = receipt?.task_id
  const select = useCallback((tasks: AgentTask[]) => tasks.find(({ id }) => id === taskId), [taskId])
  const { data: task } = useQuery({ ...issueTasksOptions(issueId), select })
  const agentId = receipt?.agent_id ?? task?.agent_id
  return { name: agentId ? getActorName('agent', agentId) : '', agentId, task }
}
