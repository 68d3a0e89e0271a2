import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../cache/entries.ts'
import { projectKeys } from './keys.ts'

/** What share of its issues each project has done. */
// placeholder: keys of their own for the progress figures
export function invalidateProjectProgress(cache: QueryClient, ws: string): void {
  refresh(cache, projectKeys.all(ws))
}

/** What has happened in each project. */
export function invalidateProjectActivity(cache: QueryClient, ws: string): void {
  const [projects, workspace, activity] = projectKeys.activity(ws, '')
  refresh(cache, [projects, workspace, activity])
}
