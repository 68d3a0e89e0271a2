import { byCodeUnits } from '../../lib/by-code-units.ts'
import type { TimelineEntry } from '../../types/comment.ts'
import { isDeletedComment } from '../mutations/comment-threads.ts'
import { isActiveCommentRun, type CommentRun } from './comment-runs.ts'

type EntryById = ReadonlyMap<string, TimelineEntry>

/** The comment that a run has posted. */
export const publishedReply = (run: CommentRun, entryById: EntryById): TimelineEntry | undefined =>
  run.hasReply && run.commentId ? entryById.get(run.commentId) : undefined

/** An entry, or a run with the reply that it posted. */
export type TimelineSlot = TimelineEntry | { run: CommentRun; entry: TimelineEntry | undefined }
export const isRunSlot = (slot: TimelineSlot): slot is Exclude<TimelineSlot, TimelineEntry> => 'run' in slot

const sortedBy = (slot: TimelineSlot): { id: string; created_at: string } =>
  isRunSlot(slot) ? (slot.entry ?? slot.run.task) : slot

/**
 * Sorts entries and runs by time. A run takes the place of its reply, or is sorted by its creation when it has none.
 */
export function orderTimelineWithRuns(
  entries: readonly TimelineEntry[],
  runs: readonly CommentRun[],
  entryById: EntryById,
): TimelineSlot[] {
  if (runs.length === 0) return [...entries]
  const slots = runs.map((run) => ({ run, entry: publishedReply(run, entryById) }))
  const replies = new Set(slots.map(({ entry }) => entry?.id))
  return [...entries.filter(({ id }) => !replies.has(id)), ...slots]
    .map((slot) => ({ slot, row: sortedBy(slot), at: Date.parse(sortedBy(slot).created_at) }))
    .toSorted(
      (one, other) =>
        one.at - other.at ||
        byCodeUnits(one.row.created_at, other.row.created_at) ||
        byCodeUnits(one.row.id, other.row.id),
    )
    .map(({ slot }) => slot)
}

/** A row of an open thread. */
export type ThreadRow =
  | { run?: undefined; reply: TimelineEntry }
  | {
      run: CommentRun
      reply: TimelineEntry | undefined
      /** The comment that the run answers, unless it is directly above. */
      replyTo: TimelineEntry | undefined
    }

export function orderThreadWithRuns(
  root: TimelineEntry,
  replies: readonly TimelineEntry[],
  runs: readonly CommentRun[],
): ThreadRow[] {
  const comments = new Map([root, ...replies].map((entry) => [entry.id, entry]))
  const own = runs.filter((run) => run.anchorCommentId && !(run.hasReply && run.commentId === root.id))
  if (own.length === 0) return replies.map((reply) => ({ reply }))
  const isWorking = (run: CommentRun) => !run.hasReply && isActiveCommentRun(run.task)
  const slots = orderTimelineWithRuns(
    replies,
    own.filter((run) => !isWorking(run)),
    comments,
  )
  for (const run of own.filter(isWorking)) slots.splice(placeAfterInput(slots, run), 0, { run, entry: undefined })
  return slots.map((slot, at): ThreadRow => {
    if (!isRunSlot(slot)) return { reply: slot }
    const { run, entry: reply } = slot
    const anchor = comments.get(run.anchorCommentId!)
    const isQuoted =
      anchor && anchor.id !== reply?.id && !isDeletedComment(anchor) && anchor.id !== commentAbove(slots, at, root)
    return { run, reply, replyTo: isQuoted ? anchor : undefined }
  })
}

/**
 * The index for a running run: after the comment that it answers, and after everything written before it was queued.
 */
function placeAfterInput(slots: readonly TimelineSlot[], run: CommentRun): number {
  const { anchorCommentId: anchor, task } = run
  const asked = Date.parse(task.created_at)
  let at = 1 + slots.findIndex((slot) => (isRunSlot(slot) ? slot.entry : slot)?.id === anchor)
  for (let slot = slots[at]; slot; slot = slots[++at]) {
    const isSibling =
      isRunSlot(slot) && !slot.entry && isActiveCommentRun(slot.run.task) && slot.run.anchorCommentId === anchor
    if (!isSibling && Date.parse(sortedBy(slot).created_at) > asked) break
  }
  return at
}

/** The id of the comment directly above a run, ignoring deleted ones and the run's own. */
function commentAbove(slots: readonly TimelineSlot[], at: number, root: TimelineEntry): string | undefined {
  const { run } = slots[at] as Exclude<TimelineSlot, TimelineEntry>
  for (let above = at - 1; above >= 0; above--) {
    const slot = slots[above]!
    if (isRunSlot(slot)) return slot.entry && !isDeletedComment(slot.entry) ? slot.entry.id : undefined
    if (!isDeletedComment(slot) && slot.source_task_id !== run.task.id) return slot.id
  }
  return root.id
}

/**
 * The visible rows of an open thread, in order. `foldedTo` is the resolving reply of a folded thread, which hides the
 * other replies.
 */
export function orderVisibleThreadRows(
  root: TimelineEntry,
  replies: readonly TimelineEntry[],
  runs: readonly CommentRun[],
  foldedTo?: string,
): ThreadRow[] {
  if (!foldedTo) return orderThreadWithRuns(root, replies, runs)
  return orderThreadWithRuns(
    root,
    replies.filter(({ id }) => id === foldedTo),
    runs.filter(
      ({ hasReply, anchorCommentId }) => !hasReply && (anchorCommentId === root.id || anchorCommentId === foldedTo),
    ),
  )
}
