import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../cache/entries.ts'
import { projectKeys } from './keys.ts'

/** What a change of issues changes in projects: their counts and progress. Members and resources stay as they are. */
export function invalidateProjectProgress(cache: QueryClient, ws: string): void {
  for (const family of [projectKeys.list, projectKeys.detailAll, projectKeys.progressAll]) refresh(cache, family(ws))
}

/** What has happened in each project. */
export const invalidateProjectActivity = (cache: QueryClient, ws: string): void =>
  refresh(cache, projectKeys.activityAll(ws))
