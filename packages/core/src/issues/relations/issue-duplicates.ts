import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/** The issues that repeat this one, and the one that it repeats itself. */
export const issueDuplicatesOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: issueKeys.duplicates(ws, issueId),
    queryFn: () => api.listIssueDuplicates(issueId),
    enabled: ws !== '' && issueId !== '',
  })
