import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/**
 * One issue. `key` is its UUID, or its identifier. Events only update the UUID's entry, so the identifier's entry
 * should only be used to find the UUID.
 */
export const issueDetailOptions = (workspaceId: string, key: string) =>
  queryOptions({
    queryKey: issueKeys.detail(workspaceId, key),
    queryFn: ({ signal }) => api.getIssue(key, { signal }),
  })
