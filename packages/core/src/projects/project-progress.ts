import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { costlyRead } from '../cache/rereads.ts'
import type { Project, ProjectProgress } from '../types/project.ts'
import { projectKeys } from './keys.ts'

/** A project's progress. Older servers don't send it, so it is derived from the issue counts. */
export function getProjectProgress({
  progress,
  issue_count: scope = 0,
  done_count: done = 0,
}: Pick<Project, 'progress' | 'issue_count' | 'done_count'>): ProjectProgress {
  if (progress) return progress
  const completed = Math.min(done, scope) // older servers count cancelled issues as done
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

/** The history, forecast and breakdown of a project's progress. */
export const projectProgressOptions = (ws: string, projectId: string) =>
  queryOptions({
    queryKey: projectKeys.progress(ws, projectId),
    queryFn: () => api.getProjectProgress(projectId),
    enabled: ws !== '' && projectId !== '',
    meta: costlyRead,
  })
