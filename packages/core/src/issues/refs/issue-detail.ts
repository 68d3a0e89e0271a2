import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/** One issue. `key` is its UUID, under which events keep it fresh, or its identifier, which only serves to find the UUID. */
export const issueDetailOptions = (workspaceId: string, key: string) =>
  queryOptions({
    queryKey: issueKeys.detail(workspaceId, key),
    queryFn: ({ signal }) => api.getIssue(key, { signal }),
  })
