import { useMutationState, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { TimelineEntry } from '../../types/comment.ts'
import { toggleCommentReactionKey, type CommentReactionToggle } from '../mutations/reactions.ts'
import { issueCommentThreadOptions, issueTimelineOptions } from '../queries/issue-side-records.ts'
import { withPendingCommentToggles } from './pending-reactions.ts'
import { mergeCommentThread } from './timeline-entries.ts'
import { useTimelineEvents } from './use-timeline-events.ts'

export interface IssueTimelineData {
  /** Oldest first, with the reactions that are still on their way. */
  timeline: TimelineEntry[]
  /** The same as the server knows it. */
  merged: TimelineEntry[]
  loading: boolean
  /** The first read of the timeline failed, and there is nothing to show. */
  failed: boolean
  retry: () => void
  dataUpdatedAt: number
  /** Why the thread of the comment that was asked for could not be read. */
  threadError: Error | null
}

const nothing: TimelineEntry[] = []

/** What has happened to an issue, kept fresh while it is shown. A comment from before what the server sends brings its thread along. */
export function useIssueTimelineData(
  issueId: string,
  userId: string | undefined,
  focusCommentId: string | undefined,
): IssueTimelineData {
  useTimelineEvents(issueId)
  const read = useQuery(issueTimelineOptions(issueId))
  const held = read.data ?? nothing
  const needsThread = useMemo(
    () => focusCommentId !== undefined && read.isSuccess && !held.some(({ id }) => id === focusCommentId),
    [focusCommentId, read.isSuccess, held],
  )
  const thread = useQuery({ ...issueCommentThreadOptions(issueId, focusCommentId ?? ''), enabled: needsThread })
  const merged = useMemo(() => (thread.data ? mergeCommentThread(held, thread.data) : held), [held, thread.data])

  const toggles = useMutationState({
    filters: { mutationKey: toggleCommentReactionKey(issueId), status: 'pending' },
    select: ({ state }) => state.variables as CommentReactionToggle,
  })
  const timeline = useMemo(() => withPendingCommentToggles(merged, toggles, userId), [merged, toggles, userId])
  return {
    timeline,
    merged,
    loading: read.isLoading || (needsThread && thread.isLoading),
    failed: read.isError && read.data === undefined,
    retry: () => void read.refetch(),
    dataUpdatedAt: read.dataUpdatedAt,
    // A failed refresh is no news: the thread is there, or its comment was deleted while it was shown.
    threadError: needsThread && !thread.data ? thread.error : null,
  }
}
