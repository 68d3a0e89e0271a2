import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { projectKeys, projectResourceKeys } from './keys.ts'

export type ProjectList = Awaited<ReturnType<typeof api.listProjects>>
export type ProjectResourceList = Awaited<ReturnType<typeof api.listProjectResources>>

/** Archived projects are part of the list: whoever offers projects looks at `archived_at`. */
export const projectListOptions = (ws: string) =>
  queryOptions({
    queryKey: projectKeys.list(ws),
    queryFn: () => api.listProjects({ include_archived: true }),
    enabled: ws !== '',
    meta: { waitsForSight: true }, // its counts are read again for every change of an issue
  })

export const projectDetailOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectKeys.detail(ws, id),
    queryFn: () => api.getProject(id),
    enabled: ws !== '' && id !== '',
  })

export type PrivateProject = Awaited<ReturnType<typeof api.listPrivateProjects>>[number]

/** Every private project of a workspace, with the people in it. Refused to anyone but owners. */
export const privateProjectOverviewOptions = (ws: string) =>
  queryOptions({
    queryKey: projectKeys.privateOverview(ws),
    queryFn: () => api.listPrivateProjects(),
    enabled: ws !== '',
  })

/** Who may see a private project. */
export const projectMembersOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectKeys.members(ws, id),
    queryFn: () => api.listProjectMembers(id),
    enabled: ws !== '' && id !== '',
  })

/** Whether the signed-in person follows a project. */
export const projectSubscriptionOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectKeys.subscription(ws, id),
    queryFn: () => api.getProjectSubscription(id),
    enabled: ws !== '' && id !== '',
  })

export const projectResourcesOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectResourceKeys.list(ws, id),
    queryFn: () => api.listProjectResources(id),
    enabled: ws !== '' && id !== '',
  })
