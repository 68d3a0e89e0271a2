import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { issueWorkflowKeys } from './keys.ts'

/** What a move would do to an issue now. It depends on who has the issue and works on it, so no answer is kept for a second look. */
export const workflowHandoffPreviewOptions = (ws: string, issueId: string, toStatus: string, projectId?: string) =>
  queryOptions({
    queryKey: [...issueWorkflowKeys.all(ws), 'handoff-preview', issueId, toStatus, projectId ?? ''],
    queryFn: () => api.previewWorkflowHandoff(issueId, toStatus || undefined, projectId),
    enabled: ws !== '' && issueId !== '',
    staleTime: 0,
    gcTime: 0,
  })
