import { useMutationState, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { TimelineEntry } from '../../types/comment.ts'
import { toggleCommentReactionKey, type CommentReactionToggle } from '../mutations/reactions.ts'
import { issueCommentThreadOptions, issueTasksOptions, issueTimelineOptions } from '../queries/issue-side-records.ts'
import { withPendingCommentToggles } from './pending-reactions.ts'
import { mergeCommentThread } from './timeline-entries.ts'
import { useTimelineEvents } from './use-timeline-events.ts'

export interface IssueTimelineData {
  /** Oldest first, including pending reactions. */
  timeline: TimelineEntry[]
  /** Without pending reactions. */
  merged: TimelineEntry[]
  loading: boolean
  /** Whether the first request failed, so that there is nothing to show. */
  failed: boolean
  retry: () => void
  dataUpdatedAt: number
  /** Set when the thread of the focused comment could not be fetched. */
  threadError: Error | null
}

const nothing: TimelineEntry[] = []

/**
 * The timeline of an issue, updated by realtime events. The server may leave out old comments: if `focusCommentId` is
 * one of them, its thread is fetched as well.
 */
export function useIssueTimelineData(
  issueId: string,
  userId: string | undefined,
  focusCommentId: string | undefined,
): IssueTimelineData {
  useTimelineEvents(issueId)
  const read = useQuery(issueTimelineOptions(issueId))
  const held = read.data ?? nothing
  // A notification can point at an agent run, which belongs to no thread.
  const runs = useQuery({
    ...issueTasksOptions(issueId),
    select: (tasks) => tasks.some(({ id }) => id === focusCommentId),
  })
  const isComment = focusCommentId !== undefined && !runs.isPending && runs.data !== true
  const needsThread = useMemo(
    () => isComment && read.isSuccess && !held.some(({ id }) => id === focusCommentId),
    [isComment, focusCommentId, read.isSuccess, held],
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
    // A failed refetch is not reported, because the thread is already shown.
    threadError: needsThread && !thread.data ? thread.error : null,
  }
}
