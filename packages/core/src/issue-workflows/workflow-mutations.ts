import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { IssueWorkflow, IssueWorkflowInput, WorkflowHandoff } from '../api/endpoints/workflows.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { issueStatusKeys } from '../issue-statuses/keys.ts'
import { issueKeys } from '../issues/keys.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { projectKeys } from '../projects/keys.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { issueWorkflowKeys } from './keys.ts'
import { useReadWorkflow } from './workflow-list.ts'

/** The server sends an event for each change, also to this window, so the lists are refetched only after a failure. */
function useWorkflowWrite<Variables, Answer>(write: (variables: Variables) => Promise<Answer>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: write,
    onError() {
      refresh(cache, issueWorkflowKeys.all(ws))
      refresh(cache, issueStatusKeys.all(ws)) // a workflow can be saved with new statuses
    },
  })
}

/** Writes a saved workflow to the cached list at once, because the editor reads it from there. */
function useWorkflowSave<Variables>(save: (variables: Variables) => Promise<IssueWorkflow>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkflowWrite(async (variables: Variables) => {
    const saved = await save(variables)
    if (saved.id) writeWorkflow(cache, ws, saved)
    return saved
  })
}

export const useCreateIssueWorkflow = () =>
  useWorkflowSave((data: IssueWorkflowInput) =>
    createListed('createIssueWorkflow', [data], async (here) => (await here.listIssueWorkflows()).workflows),
  )

/** Adds a workflow to the cached list, or replaces it there. */
const writeWorkflow = (cache: QueryClient, ws: string, saved: IssueWorkflow) =>
  writeEntry<{ workflows: IssueWorkflow[] }>(
    cache,
    issueWorkflowKeys.list(ws),
    (held) =>
      held && {
        ...held,
        workflows: held.workflows.some(({ id }) => id === saved.id)
          ? held.workflows.map((one) => (one.id === saved.id ? saved : one))
          : [...held.workflows, saved],
      },
  )

interface WorkflowUpdate {
  id: string
  /** Applies the person's changes to the workflow as it is saved now, because the request replaces all of it. */
  inputFor: (saved: IssueWorkflow) => IssueWorkflowInput
}

export function useUpdateIssueWorkflow() {
  const readWorkflow = useReadWorkflow()
  return useWorkflowSave(async ({ id, inputFor }: WorkflowUpdate) =>
    api.updateIssueWorkflow(id, inputFor(await readWorkflow(id))),
  )
}

export const useDeleteIssueWorkflow = () => useWorkflowWrite((id: string) => api.deleteIssueWorkflow(id))

interface ProjectWorkflowChange {
  projectId: string
  /** Null for the default workflow. */
  workflow_id: string | null
  /** By status: the new status for issues whose current one the workflow lacks. */
  status_mapping?: Record<string, string>
}

export function useSetProjectWorkflow() {
  const ws = useWorkspaceId()
  return useRefreshingMutation(
    ({ projectId, ...data }: ProjectWorkflowChange) => api.setProjectWorkflow(projectId, data),
    ({ projectId }) => [
      projectKeys.list(ws),
      projectKeys.detail(ws, projectId),
      issueWorkflowKeys.all(ws),
      issueKeys.all(ws),
    ],
  )
}

interface HandoffChange {
  workflowId: string
  statusKey: string
  handoff: WorkflowHandoff
  /** Changes only this project, which then uses a copy of the workflow. */
  copyForProjectId?: string
}

/** Saves a column's handoff. Resolves to the changed workflow, which is the copy if one was created. */
export function useSetWorkflowHandoff() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ workflowId, statusKey, handoff, copyForProjectId }: HandoffChange) =>
      api.setWorkflowHandoff(workflowId, statusKey, handoff, copyForProjectId),
    onSuccess(saved, { copyForProjectId }) {
      if (!saved.id) return // invalid response; the server's event triggers a refetch
      // Adds a new copy to the list first, so that the project finds it there.
      writeWorkflow(cache, ws, saved)
      if (copyForProjectId) {
        refresh(cache, issueWorkflowKeys.all(ws))
        refresh(cache, projectKeys.list(ws))
        refresh(cache, projectKeys.detail(ws, copyForProjectId))
      }
    },
    onError: () => refresh(cache, issueWorkflowKeys.all(ws)),
  })
}
