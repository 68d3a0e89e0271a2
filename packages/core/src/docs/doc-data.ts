import { queryOptions } from '@tanstack/react-query'
import { hasStatus } from '../api/api-error.ts'
import { api } from '../api/client.ts'
import type { Doc } from '../api/endpoints/docs.ts'

export const docKeys = {
  all: (ws: string) => ['docs', ws] as const,
  tree: (ws: string) => ['docs', ws, 'tree'] as const,
  detail: (ws: string, id: string) => ['docs', ws, 'detail', id] as const,
  versions: (ws: string, id: string) => ['docs', ws, 'versions', id] as const,
  version: (ws: string, id: string, number: number) => ['docs', ws, 'version', id, number] as const,
  comments: (ws: string, id: string) => ['docs', ws, 'comments', id] as const,
  tasks: (ws: string, id: string) => ['docs', ws, 'tasks', id] as const,
}

export const docTreeOptions = (ws: string) =>
  queryOptions({ queryKey: docKeys.tree(ws), queryFn: () => api.listDocTree(), staleTime: 30_000 })

export const docDetailOptions = (ws: string, id: string) =>
  queryOptions({ queryKey: docKeys.detail(ws, id), queryFn: () => api.getDoc(id) })

export const docVersionsOptions = (ws: string, id: string) =>
  queryOptions({ queryKey: docKeys.versions(ws, id), queryFn: () => api.listDocVersions(id) })

/** A saved version never changes. */
export const docVersionOptions = (ws: string, id: string, number: number) =>
  queryOptions({
    queryKey: docKeys.version(ws, id, number),
    queryFn: () => api.getDocVersion(id, number),
    staleTime: Infinity,
  })

export const docCommentsOptions = (ws: string, id: string) =>
  queryOptions({ queryKey: docKeys.comments(ws, id), queryFn: () => api.listDocComments(id) })

/** The agent runs that the document's discussions started, newest first. */
export const docTaskRunsOptions = (ws: string, id: string) =>
  queryOptions({ queryKey: docKeys.tasks(ws, id), queryFn: () => api.listDocTaskRuns(id) })

/** The revision of the cached text. Saves must be based on it, or they would revert newer edits by others. */
export const contentRevisionOf = ({ contentRevision, revision }: Doc): number => contentRevision ?? revision

export const isDocNotFound = (error: unknown): boolean => hasStatus(error, 404)

/** Whether the server refused a save because it conflicts with a newer edit. */
export function isDocRevisionConflict(error: unknown): boolean {
  if (!hasStatus(error, 409)) return false
  const { code } = (error.body ?? {}) as { code?: unknown }
  return code === 'revision_conflict' || code === 'doc_merge_conflict'
}
