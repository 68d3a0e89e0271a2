import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { costlyRead } from '../cache/rereads.ts'
import type { Project, ProjectProgress } from '../types/project.ts'
import { projectKeys } from './keys.ts'

/** How far along a project is. For servers that don't count it, the older figures say it best. */
export function getProjectProgress({
  progress,
  issue_count: scope = 0,
  done_count: done = 0,
}: Pick<Project, 'progress' | 'issue_count' | 'done_count'>): ProjectProgress {
  if (progress) return progress
  const completed = Math.min(done, scope) // cancelled issues are counted as done there
  return {
    unit: 'issues',
    scope,
    completed,
    started: 0,
    unstarted: scope - completed,
    cancelled: 0,
    percent: scope > 0 ? Math.floor((completed * 100) / scope) : 0,
  }
}

/** The history, forecast and breakdown behind a project's progress. */
export const projectProgressOptions = (ws: string, projectId: string) =>
  queryOptions({
    queryKey: projectKeys.progress(ws, projectId),
    queryFn: () => api.getProjectProgress(projectId),
    enabled: ws !== '' && projectId !== '',
    meta: costlyRead,
  })
