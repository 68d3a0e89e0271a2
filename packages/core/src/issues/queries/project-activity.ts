/*
 * Builds the query that reads a project's events page by page, where the cursor of one answer
 * becomes the `before` of the next request.
 */
import { infiniteQueryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { projectKeys } from '../../projects/keys.ts'

/** The events of a project, newest first. */
export const projectActivityOptions = (ws: string, projectId: string, pageSize = 30) =>
  infiniteQueryOptions({
    queryKey: [...projectKeys.activity(ws, projectId), pageSize],
    queryFn: ({ pageParam }) => api.listProjectActivity(projectId, { before: pageParam, limit: pageSize }),
    initialPageParam: null as string | null,
    // A null cursor tells the query that there are no more pages.
    getNextPageParam: ({ next_cursor }) => next_cursor,
    enabled: ws !== '' && projectId !== '',
  })
