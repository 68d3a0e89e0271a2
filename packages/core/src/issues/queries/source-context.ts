import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'

/**
 * The context that an issue created from a comment would store. Refetched for each dialog, because others may have
 * added comments.
 */
export const sourceContextPreviewOptions = (ws: string, anchorCommentId: string) =>
  queryOptions({
    queryKey: issueKeys.sourceContextPreview(ws, anchorCommentId),
    queryFn: () => api.getCommentSubIssuePreview(anchorCommentId),
    enabled: ws !== '' && anchorCommentId !== '',
    staleTime: 0,
  })
