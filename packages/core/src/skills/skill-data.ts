import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** All of them lie below the workspace's skills, which events refresh as a whole. */
export const skillKeys = {
  one: (ws: string, id: string) => [...workspaceKeys.skills(ws), id] as const,
  versions: (ws: string, id: string) => [...skillKeys.one(ws, id), 'versions'] as const,
  version: (ws: string, id: string, version: number) => [...skillKeys.versions(ws, id), version] as const,
}

export const skillListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.skills(ws),
    // An unreadable answer must not look like a workspace without skills: forms would drop the skills chosen in them.
    queryFn: () => api.listSkills({ requireValidResponse: true }),
    enabled: ws !== '',
  })

/** With the texts of all its files. */
export const skillDetailOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: skillKeys.one(ws, id),
    queryFn: () => api.getSkill(id),
    enabled: ws !== '' && id !== '',
  })

/** Newest first, so the first one is the current state. */
export const skillVersionsOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: skillKeys.versions(ws, id),
    queryFn: () => api.listSkillVersions(id),
    enabled: ws !== '' && id !== '',
  })

export const skillVersionDetailOptions = (ws: string, id: string, version: number) =>
  queryOptions({
    queryKey: skillKeys.version(ws, id, version),
    queryFn: () => api.getSkillVersion(id, version),
    enabled: ws !== '' && id !== '' && version > 0,
  })
