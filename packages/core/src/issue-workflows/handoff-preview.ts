import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { issueWorkflowKeys } from './keys.ts'

/**
 * What moving an issue would do right now. Never cached, because it depends on the current assignee and active runs.
 */
export const workflowHandoffPreviewOptions = (ws: string, issueId: string, toStatus: string, projectId?: string) =>
  queryOptions({
    queryKey: [...issueWorkflowKeys.all(ws), 'handoff-preview', issueId, toStatus, projectId ?? ''],
    queryFn: () => api.previewWorkflowHandoff(issueId, toStatus || undefined, projectId),
    enabled: ws !== '' && issueId !== '',
    staleTime: 0,
    gcTime: 0,
  })
