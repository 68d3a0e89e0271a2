/*
 * Creates, changes and deletes the resources of a project and keeps the cached list in step. The
 * three hooks share one routine and differ in the request they send and in the function that
 * computes the new list from the old one, the answer and the variables. The list is patched as
 * soon as the server has answered, so the change shows before the refetch ends.
 */
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { ProjectResourceInput } from '../api/endpoints/projects.ts'
import { interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { withAdded, withoutEntry } from '../cache/counted-list.ts'
import { projectResourceKeys } from './keys.ts'
import type { ProjectResourceList } from './project-list.ts'

/** Writes the response to the cache, and then refetches the list. */
function useResourceWrite<Variables, Answer>(
  ws: string,
  projectId: string,
  mutationFn: (variables: Variables) => Promise<Answer>,
  change: (
    list: ProjectResourceList | undefined,
    answer: Answer,
    variables: Variables,
  ) => ProjectResourceList | undefined,
) {
  const client = useQueryClient()
  const list = projectResourceKeys.list(ws, projectId)
  return useWorkspaceMutation(
    {
      mutationFn,
      onSuccess(answer, variables) {
        interruptFetches(client, [list]) // a running request may return older data
        writeEntry<ProjectResourceList>(client, list, (held) => change(held, answer, variables))
      },
      // Runs after a failure too, when nothing was patched. That matters if the server applied the
      // change but its answer was lost.
      onSettled: () => refresh(client, list),
    },
    projectId,
  )
}

export const useCreateProjectResource = (ws: string, projectId: string) =>
  useResourceWrite(
    ws,
    projectId,
    (fields: ProjectResourceInput) =>
      createListed(
        'createProjectResource',
        [projectId, fields],
        async (here) => (await here.listProjectResources(projectId)).resources,
      ),
    (list, resource) => withAdded(list, 'resources', resource),
  )

/**
 * Replaces the entry with the same id in its place, so order and total stay. An unloaded list
 * stays undefined, and an id that isn't listed adds nothing.
 */
export const useUpdateProjectResource = (ws: string, projectId: string) =>
  useResourceWrite(
    ws,
    projectId,
    ({ resourceId, data }: { resourceId: string; data: Partial<ProjectResourceInput> }) =>
      api.updateProjectResource(projectId, resourceId, data),
    (list, resource) =>
      list && { ...list, resources: list.resources.map((held) => (held.id === resource.id ? resource : held)) },
  )

/**
 * The entry is found by the id in the variables, since the answer isn't used.
 */
export const useDeleteProjectResource = (ws: string, projectId: string) =>
  useResourceWrite(
    ws,
    projectId,
    (resourceId: string) => api.deleteProjectResource(projectId, resourceId),
    (list, _answer, resourceId) => withoutEntry(list, 'resources', resourceId),
  )
