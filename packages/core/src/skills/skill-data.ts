import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** Cache keys of skills. They are nested under `workspaceKeys.skills`, which realtime events refresh. */
export const skillKeys = {
  one: (ws: string, id: string) => [...workspaceKeys.skills(ws), id] as const,
  versions: (ws: string, id: string) => [...skillKeys.one(ws, id), 'versions'] as const,
  version: (ws: string, id: string, version: number) => [...skillKeys.versions(ws, id), version] as const,
}

export const skillListOptions = (ws: string) =>
  queryOptions({
    queryKey: workspaceKeys.skills(ws),
    // An invalid response must not look like an empty list, or forms would drop the selected skills.
    queryFn: () => api.listSkills({ requireValidResponse: true }),
    enabled: ws !== '',
  })

export const skillDetailOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: skillKeys.one(ws, id),
    queryFn: () => api.getSkill(id),
    enabled: ws !== '' && id !== '',
  })

/** A skill's versions, newest first. The first entry is the current version. */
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
