import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../cache/entries.ts'
import { projectKeys } from './keys.ts'

/** Refetches the projects' issue counts and progress after changes of issues. Members and resources aren't affected. */
export function invalidateProjectProgress(cache: QueryClient, ws: string): void {
  for (const family of [projectKeys.list, projectKeys.detailAll, projectKeys.progressAll]) refresh(cache, family(ws))
}

/** Refetches the activity of each project. */
export const invalidateProjectActivity = (cache: QueryClient, ws: string): void =>
  refresh(cache, projectKeys.activityAll(ws))
