/*
 * Provides the hooks that change projects and bring the query cache in line with the result. An
 * update shows its values before the server answers and takes them back on failure; the other
 * hooks touch the cache only after an answer. A project appears both in the workspace's list and
 * in its own detail entry, so writes must keep the two in step. Refreshes mostly sit in
 * `onSettled`, which also runs after a failure, when it can be unclear what the server has done.
 */
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { onlineManager, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { ApiError } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { ProjectInput, ProjectSubscription } from '../api/endpoints/projects.ts'
import { autopilotKeys } from '../autopilots/keys.ts'
import { endEntry, interruptFetches, refresh, writeEntry } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { issueKeys } from '../issues/keys.ts'
import { omit } from '../lib/omit.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Project } from '../types/project.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { withAdded, withoutEntry } from '../cache/counted-list.ts'
import { forgetProject } from './forget-project.ts'
import { projectKeys } from './keys.ts'
import type { ProjectList } from './project-list.ts'

export function useCreateProject() {
  const client = useQueryClient()
  const list = projectKeys.list(useWorkspaceId())
  return useWorkspaceMutation({
    mutationFn: (project: Parameters<typeof api.createProject>[0]) =>
      createListed('createProject', [project], async (here) => (await here.listProjects()).projects),
    onSuccess: (project) => writeEntry<ProjectList>(client, list, (held) => withAdded(held, 'projects', project)),
    onSettled: () => refresh(client, list),
  })
}

/**
 * A list that is not loaded stays undefined, and an id that is not in the list changes no project.
 * Fields missing from `change` keep their held values.
 */
const withChange = (list: ProjectList | undefined, id: string, change: Partial<Project>): ProjectList | undefined =>
  list && { ...list, projects: list.projects.map((held) => (held.id === id ? { ...held, ...change } : held)) }

export interface ProjectChange extends ProjectInput {
  id: string
}

/** Updates a project optimistically. The caller must report failures. */
export function useUpdateProject() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ id, ...fields }: ProjectChange) => api.updateProject(id, fields),
    onMutate({ id, ...fields }) {
      // Only the cache goes without `member_ids`; the request above still sends them.
      const shown = omit(fields, ['member_ids']) // not a field of the project
      return [
        beginEntryWrite<ProjectList>(client, projectKeys.list(ws), (held) => withChange(held, id, shown)),
        beginEntryWrite<Project>(client, projectKeys.detail(ws, id), (held) => held && { ...held, ...shown }),
      ]
    },
    // Runs before `onSettled`, so a failed write is undone before it is ended. `writes` is
    // undefined if `onMutate` itself failed.
    onError: (_error, _change, writes) => writes?.forEach((write) => write.undo()),
    onSettled(_answer, _error, change, writes) {
      writes?.forEach((write) => write.end())
      // Tests whether the key is present, not its value. A change of `{ id, status }` refreshes
      // the issue tables, one without a `status` key does not.
      if ('status' in change) refresh(client, issueKeys.tableAll(ws))
    },
  })
}

/** Thrown because the page is offline and the deletion was not sent. */
export class ProjectDeletionOfflineError extends Error {
  override readonly name = 'ProjectDeletionOfflineError'
  override readonly message = 'You are offline. The project was not deleted.'
}

export function useDeleteProject() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  const list = projectKeys.list(ws)
  return useWorkspaceMutation({
    async mutationFn(id: string) {
      if (!onlineManager.isOnline()) throw new ProjectDeletionOfflineError()
      await api.deleteProject(id)
    },
    onSuccess(_answer, id) {
      // Must come before the list is written, or an answer already on its way could put the
      // project back.
      interruptFetches(client, [list]) // a running request may still return the project
      writeEntry<ProjectList>(client, list, (held) => withoutEntry(held, 'projects', id))
      // This 404 is made here and not received: the server has just confirmed the deletion.
      endEntry(client, projectKeys.detail(ws, id), new ApiError('The project was deleted', 404, 'Not Found'))
      // What the device stores is dropped only after that confirmation, so a failed deletion loses
      // nothing.
      forgetProject(id)
    },
    onSettled() {
      refresh(client, list)
      refresh(client, issueKeys.tableAll(ws))
    },
  })
}

function writeProject(client: QueryClient, ws: string, project: Project): void {
  writeEntry<ProjectList>(client, projectKeys.list(ws), (held) => withChange(held, project.id, project))
  // Fields that the answer lacks keep their held values. Without a held entry the spread adds
  // nothing, and the project alone becomes the value, whereas `withChange` leaves a missing list
  // undefined.
  writeEntry<Project>(client, projectKeys.detail(ws, project.id), (held) => ({ ...held, ...project }))
}

/** Writes a project from a server response into the cache. */
export function useWriteProjectToCache(): (project: Project) => void {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useCallback((project) => writeProject(client, ws, project), [client, ws])
}

/** Archives a project. Resolves to the autopilots that the server has paused with it. */
export function useArchiveProject() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: async (id: string) => {
      const answer: Project & { paused_autopilot_ids?: string[] } = await api.archiveProject(id)
      // The ids are split off so that they reach the caller without being cached as part of the
      // project. If the server sends none, the caller gets an empty array.
      return { project: omit(answer, ['paused_autopilot_ids']), pausedAutopilotIds: answer.paused_autopilot_ids ?? [] }
    },
    onSuccess: ({ project }) => writeProject(client, ws, project),
    onSettled(_answer, _error, id) {
      refresh(client, projectKeys.detail(ws, id))
      refresh(client, projectKeys.list(ws))
      // Archiving can pause autopilots on the server, so their entries may be outdated as well.
      refresh(client, autopilotKeys.all(ws))
    },
  })
}

/** Restores an archived project. Its autopilots stay paused. */
export function useRestoreProject() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: (id: string) => api.restoreProject(id),
    // The answer is shown at once in both entries; the refreshes below then fetch them again.
    onSuccess: (project) => writeProject(client, ws, project),
    onSettled(_answer, _error, id) {
      refresh(client, projectKeys.detail(ws, id))
      refresh(client, projectKeys.list(ws))
    },
  })
}

/** Joins a private project. Only for workspace owners, who can see that it exists but not its contents. */
export function useJoinPrivateProject() {
  const ws = useWorkspaceId()
  // Joining opens the project's contents to the user, so all project and issue entries of the
  // workspace are refreshed, not just those of this project.
  return useRefreshingMutation((id: string) => api.joinPrivateProject(id), [projectKeys.all(ws), issueKeys.all(ws)])
}

/** Follows or unfollows a project. Following it also subscribes the user to its issues. */
export function useSetProjectSubscription() {
  const client = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation({
    mutationFn: ({ id, subscribed }: { id: string; subscribed: boolean }) => api.setProjectSubscription(id, subscribed),
    onSuccess(answer, { id }) {
      // Stores the server's answer, not the requested `subscribed` value.
      writeEntry<ProjectSubscription>(client, projectKeys.subscription(ws, id), answer)
      refresh(client, issueKeys.subscribersAll())
    },
  })
}
