import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueWorkflowListOptions, resolveProjectWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { stepHandsOff, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { RunRules } from './run-confirm-intent.ts'

export interface ChangeRules extends RunRules {
  /** Whether the workflow of the issue's project assigns it to somebody else when it moves to the status. */
  handsOff: (issue: Pick<Issue, 'project_id'>, status: string) => boolean
}

/** Returns what `confirmOrWrite` needs to know about the workspace. */
export function useRunRules(): ChangeRules {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const { entryOf } = useIssueStatuses(ws)
  const { takesWork } = useActorName()
  return useMemo(
    () => ({
      entryOf,
      takesWork,
      // Reads the cache without subscribing, because the projects change with every issue, and each time all rows would
      // rerender. Both lists are loaded already, because menus of statuses need them.
      handsOff({ project_id: projectId }, status) {
        const workflows = cache.getQueryData(issueWorkflowListOptions(ws).queryKey)?.workflows ?? []
        const projects = cache.getQueryData(projectListOptions(ws).queryKey)?.projects
        const workflow = resolveProjectWorkflow(
          workflows,
          projects?.find(({ id }) => id === projectId),
        )
        return !workflow?.is_default && stepHandsOff(workflowStep(workflow, status))
      },
    }),
    [entryOf, takesWork, cache, ws],
  )
}
