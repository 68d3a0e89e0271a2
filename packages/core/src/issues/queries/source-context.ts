import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'

/** What an issue made from a comment would keep of its source. Read again for each dialog, because others may go on commenting. */
export const sourceContextPreviewOptions = (ws: string, anchorCommentId: string) =>
  queryOptions({
    queryKey: ['source-context', 'preview', ws, anchorCommentId],
    queryFn: () => api.getCommentSubIssuePreview(anchorCommentId),
    enabled: ws !== '' && anchorCommentId !== '',
    staleTime: 0,
  })
