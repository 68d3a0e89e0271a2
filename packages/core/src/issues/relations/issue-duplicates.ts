import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/** The duplicates of an issue, and its own original. */
export const issueDuplicatesOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: issueKeys.duplicates(ws, issueId),
    queryFn: () => api.listIssueDuplicates(issueId),
    enabled: ws !== '' && issueId !== '',
  })
