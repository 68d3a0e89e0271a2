import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { projectKeys, projectResourceKeys } from './keys.ts'

export type ProjectList = Awaited<ReturnType<typeof api.listProjects>>
export type ProjectResourceList = Awaited<ReturnType<typeof api.listProjectResources>>

/** All projects of a workspace, including archived ones. Callers filter by `archived_at`. */
export const projectListOptions = (ws: string) =>
  queryOptions({
    queryKey: projectKeys.list(ws),
    queryFn: () => api.listProjects({ include_archived: true }),
    enabled: ws !== '',
    meta: { waitsForSight: true }, // counts change with every issue
  })

export const projectDetailOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectKeys.detail(ws, id),
    queryFn: () => api.getProject(id),
    enabled: ws !== '' && id !== '',
  })

export type PrivateProject = Awaited<ReturnType<typeof api.listPrivateProjects>>[number]

/** All private projects of a workspace with their members. Only workspace owners may request this. */
export const privateProjectOverviewOptions = (ws: string) =>
  queryOptions({
    queryKey: projectKeys.privateOverview(ws),
    queryFn: () => api.listPrivateProjects(),
    enabled: ws !== '',
  })

/** The members with access to a private project. */
export const projectMembersOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectKeys.members(ws, id),
    queryFn: () => api.listProjectMembers(id),
    enabled: ws !== '' && id !== '',
  })

export const projectResourcesOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: projectResourceKeys.list(ws, id),
    queryFn: () => api.listProjectResources(id),
    enabled: ws !== '' && id !== '',
  })
