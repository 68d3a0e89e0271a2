import { queryOptions } from '@tanstack/react-query'
import { ApiError } from '../../api/api-error.ts'
import { api } from '../../api/client.ts'
import { issueKeys } from '../keys.ts'
import { issueUnreadKeys, subscribedIssueKeys } from '../side-keys.ts'

/** Related records of a single issue. */

export const issueTimelineOptions = (issueId: string) =>
  queryOptions({
    queryKey: issueKeys.timeline(issueId),
    queryFn: () => api.listIssueTimeline(issueId),
    enabled: issueId !== '',
  })

/** The thread that contains the given comment. */
export const issueCommentThreadOptions = (issueId: string, commentId: string) =>
  queryOptions({
    queryKey: issueKeys.commentThread(issueId, commentId),
    queryFn: async () => {
      const comments = await api.listComments(issueId, { thread: commentId })
      // Throws, because an empty thread would look as if nobody had written anything.
      if (!comments.some(({ id }) => id === commentId))
        throw new ApiError('Comment not found in thread', 404, 'Not Found')
      return comments
    },
    enabled: issueId !== '' && commentId !== '',
  })

/** The runs of an issue. `includeDescendants` adds those of the issues below it. */
export const issueTasksOptions = (
  issueId: string,
  includeDescendants = false,
  view: 'timeline' | 'history' = 'timeline',
) => {
  const key = includeDescendants ? issueKeys.subtreeTasks(issueId) : issueKeys.tasks(issueId)
  return queryOptions({
    queryKey: view === 'history' ? [...key, view] : key,
    queryFn: () => api.listTasksByIssue(issueId, includeDescendants, view === 'history' ? {} : { view }),
    enabled: issueId !== '',
    staleTime: 30_000,
    refetchOnWindowFocus: true,
  })
}

export const issueSubscribersOptions = (issueId: string) =>
  queryOptions({
    queryKey: issueKeys.subscribers(issueId),
    queryFn: () => api.listIssueSubscribers(issueId),
    enabled: issueId !== '',
  })

export const issueAttachmentsOptions = (issueId: string) =>
  queryOptions({
    queryKey: issueKeys.attachments(issueId),
    queryFn: () => api.listIssueAttachments(issueId),
    enabled: issueId !== '',
  })

/** The user's unread marks. An issue without one is read. */
export const issueUnreadOptions = (ws: string) =>
  queryOptions({ queryKey: issueUnreadKeys.all(ws), queryFn: () => api.listIssueUnread(), enabled: ws !== '' })

/** The ids of the issues that the user follows. */
export const subscribedIssuesOptions = (ws: string) =>
  queryOptions({
    queryKey: subscribedIssueKeys.all(ws),
    queryFn: () => api.listSubscribedIssueIds(),
    enabled: ws !== '',
  })
