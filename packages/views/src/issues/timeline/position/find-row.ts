import type { RunsByThread } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useCommentCollapseStore, useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import type { RepliesByThread, TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'

export interface TimelineRows {
  items: readonly TimelineItem[]
  threadReplies: RepliesByThread
  runs: RunsByThread
}

export type CommentItem = Exclude<TimelineItem, { kind: 'activity-group' }>

/** The row that contains a comment or run. */
export const findTimelineRow = ({ items, threadReplies, runs }: TimelineRows, id: string): CommentItem | undefined =>
  items.find((item): item is CommentItem => {
    if (item.kind === 'activity-group') return false
    if (item.id === id || (item.kind === 'run' && item.run.task.id === id)) return true
    const root = item.entry?.id ?? ''
    return (
      threadReplies.get(root)?.some((reply) => reply.id === id) ||
      runs.get(root)?.some(({ task }) => task.id === id) === true
    )
  })

/** The id of the element to scroll to. A deleted reply has no element, so its thread is used instead. */
export function commentLandingTarget(id: string, row: CommentItem, { threadReplies }: TimelineRows): string {
  const reply = threadReplies.get(row.entry?.id ?? '')?.find((one) => one.id === id)
  return reply && isDeletedComment(reply) ? row.id : id
}

/** Unfolds the thread that hides a comment or run. */
export function unfoldTo(issueId: string, id: string, row: CommentItem, { threadReplies }: TimelineRows): void {
  const { entry } = row
  if (!entry) return
  const { isCollapsed, toggle } = useCommentCollapseStore.getState()
  const isRunAtHead = row.kind === 'run' && row.run.task.id === id
  if (!isRunAtHead && isCollapsed(issueId, entry.id)) toggle(issueId, entry.id)
  const resolution = deriveThreadResolution(entry, threadReplies.get(entry.id) ?? [])
  // A folded thread still shows the reply that resolved it.
  const isShown = resolution.kind === 'none' || (resolution.kind === 'reply' && resolution.resolutionId === id)
  if (!isShown) useResolvedExpandStore.getState().expandAll(issueId, [entry.id])
}
