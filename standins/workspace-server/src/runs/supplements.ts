/*
 * Takes a receipt through its states: steerAgain sets it back to pending, and readSupplements
 * turns pending ones into delivered or failed. Both replace the stored receipt through keepReceipt
 * and then touch the comment.
 */
import type { Call } from '../engine/call.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { comments } from '../issues/comment.ts'
import { touchComment } from '../issues/edit-comments.ts'
import type { StoredIssue } from '../issues/issue.ts'
import { keepReceipt, listenerOf, type Receipt, receiptsOf } from './receipts.ts'

/** Sends a comment to a run again after a failure. */
export function steerAgain(call: Call, issue: StoredIssue, commentId: string, taskId: string): void {
  // Only a comment that was sent to this run before can be sent again.
  if (!receiptsOf(call.store, commentId).some(({ task_id }) => task_id === taskId)) gone('message to this run')
  const agent_id =
    listenerOf(call, issue, taskId) ?? refuse(409, 'This run has ended meanwhile.', { code: 'turn_ended' })
  // Replaces the whole receipt, so the reason of the earlier failure disappears.
  keepReceipt(call, commentId, taskId, { agent_id, status: 'pending' })
  touchComment(call, commentId)
}

/** Marks the waiting comments as read. Called between two steps of a run. */
export function readSupplements(call: Call, taskId: string): void {
  const { store } = call
  // Receipts that are already delivered or failed are left out, so no comment is read twice.
  const waiting = store.db.all<{ from_id: string; document: string }>(
    `SELECT from_id, document FROM links WHERE kind = 'supplement' AND to_id = ? AND document ->> 'status' = 'pending'`,
    [taskId],
  )
  for (const { from_id, document } of waiting) {
    // This word in a comment simulates a message that doesn't arrive.
    if (comments.find(store, from_id)?.content.includes('practice:unheard')) {
      keepReceipt(call, from_id, taskId, {
        ...(JSON.parse(document) as Receipt),
        status: 'failed',
        failure_reason: 'timeout',
      })
      touchComment(call, from_id)
      continue
    }
    keepReceipt(call, from_id, taskId, {
      ...(JSON.parse(document) as Receipt),
      status: 'delivered',
      delivered_at: store.now(),
    })
    // Appends the id to the run's list, which starts empty: the first comment gives one entry, the
    // second adds another behind it.
    store.db.run(
      `UPDATE tasks SET document = json_set(document, '$.supplement_comment_ids',
         json_insert(coalesce(document -> 'supplement_comment_ids', json('[]')), '$[#]', ?)) WHERE id = ?`,
      [from_id, taskId],
    )
    touchComment(call, from_id)
  }
}
