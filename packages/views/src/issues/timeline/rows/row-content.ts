import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { CommentRun, RunsByThread } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { orderVisibleThreadRows } from '@quorvel/core/issues/timeline/reading-order.ts'
import { isRunFailureNotice } from '@quorvel/core/issues/timeline/run-failure-notice.ts'
import { deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import type { RepliesByThread, TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { redactSecrets } from '../../../runs/transcript/redact-secrets.ts'

export interface ThreadFolds {
  collapsed: ReadonlySet<string>
  expandedResolved: ReadonlySet<string>
}

export interface RowBody {
  /** The id of the comment or run. It is unique within the timeline. */
  key: string
  /** The text is inside the element with the id "comment-<anchorId>". */
  anchorId: string
  markdown: string
}

export type TimelineRowContent =
  | { shape: 'activity' | 'resolved-bar' | 'collapsed-thread' }
  | { shape: 'thread' | 'run'; bodies: RowBody[] }

const noReplies: readonly TimelineEntry[] = []
const noRuns: readonly CommentRun[] = []

const bodyOf = (key: string, anchorId: string, markdown: string | undefined): RowBody[] =>
  markdown ? [{ key, anchorId, markdown }] : []

/** Returns the text of a run without a reply. This is the error message if the run has failed. */
export const runOutputBody = ({ task }: CommentRun, key: string): RowBody[] =>
  task.status === 'failed' ? bodyOf(task.id, key, redactSecrets(task.error ?? '')) : []

/** Returns the texts of a thread in reading order. */
export function threadContent(
  itemId: string,
  root: TimelineEntry,
  threadReplies: RepliesByThread,
  commentRuns: RunsByThread,
  folds: ThreadFolds,
): TimelineRowContent {
  if (folds.collapsed.has(root.id)) return { shape: 'collapsed-thread' }
  const replies = threadReplies.get(root.id) ?? noReplies
  const runs = commentRuns.get(root.id) ?? noRuns
  const resolution = deriveThreadResolution(root, replies)
  const foldedTo =
    resolution.kind === 'reply' && !folds.expandedResolved.has(root.id) ? resolution.resolutionId : undefined
  const isNotice = runs.some(
    ({ hasReply, commentId, task }) => hasReply && commentId === root.id && isRunFailureNotice(root, task),
  )
  const bodies = isDeletedComment(root) || isNotice ? [] : bodyOf(root.id, itemId, root.content)
  for (const { reply, run } of orderVisibleThreadRows(root, replies, runs, foldedTo)) {
    const isShown = reply && !isDeletedComment(reply) && !(run && isRunFailureNotice(reply, run.task))
    if (isShown) bodies.push(...bodyOf(reply.id, reply.id, reply.content))
    else if (run) bodies.push(...runOutputBody(run, run.task.id))
  }
  return { shape: 'thread', bodies }
}

/** Returns the texts of a row. Find-in-page and the height estimates use them for rows that aren't rendered. */
export function timelineRowContent(
  item: TimelineItem,
  threadReplies: RepliesByThread,
  commentRuns: RunsByThread,
  folds: ThreadFolds,
): TimelineRowContent {
  if (item.kind === 'activity-group') return { shape: 'activity' }
  if (item.kind === 'resolved-bar') return { shape: 'resolved-bar' }
  const { entry } = item
  if (item.kind === 'run') {
    if (!entry) return { shape: 'run', bodies: runOutputBody(item.run, item.id) }
    if (entry.resolved_at && !folds.expandedResolved.has(entry.id)) return { shape: 'resolved-bar' }
    const isAnswered = (threadReplies.get(entry.id) ?? noReplies).some((reply) => !isDeletedComment(reply))
    if (!isAnswered && isRunFailureNotice(entry, item.run.task)) return { shape: 'run', bodies: [] }
  }
  return threadContent(item.id, entry!, threadReplies, commentRuns, folds)
}
