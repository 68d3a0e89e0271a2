import type { SupplementReceipt } from '@quorvel/core/types/comment.ts'
import type { Call } from '../engine/call.ts'
import type { Store } from '../engine/store.ts'
import type { StoredIssue } from '../issues/issue.ts'
import { mayStart } from './runs.ts'

/**
 * A comment can be sent to a run that is already working, instead of starting another run. For each such run the
 * comment gets a receipt, which shows its author whether the agent has read it.
 */

export type Receipt = Omit<SupplementReceipt, 'task_id'>

export const receiptsOf = (store: Store, commentId: string): SupplementReceipt[] =>
  store.db
    .all<{ task_id: string; document: string }>(
      `SELECT to_id AS task_id, document FROM links WHERE kind = 'supplement' AND from_id = ? ORDER BY created_at, to_id`,
      [commentId],
    )
    .map(({ task_id, document }) => ({ task_id, ...(JSON.parse(document) as Receipt) }))

export const keepReceipt = ({ store }: Call, commentId: string, taskId: string, receipt: Receipt) =>
  store.db.run(
    `INSERT INTO links (kind, from_id, to_id, created_at, document) VALUES ('supplement', ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET document = excluded.document`,
    [commentId, taskId, store.now(), JSON.stringify(receipt)],
  )

/** Returns the agent of a run that is working on the issue, if the caller may use it. */
export function listenerOf(call: Call, issue: StoredIssue, taskId: string): string | undefined {
  const run = call.store.db.get<{ agent_id: string }>(
    `SELECT agent_id FROM tasks WHERE id = ? AND issue_id = ? AND status = 'running'`,
    [taskId, issue.id],
  )
  return run && mayStart(call, run.agent_id) ? run.agent_id : undefined
}

/**
 * Sends a comment to these runs. Returns the agents that will read it there, so that it doesn't start new runs for
 * them. If a run has already ended, the comment starts its agent as usual.
 */
export function steerRuns(call: Call, issue: StoredIssue, commentId: string, taskIds: string[]): string[] {
  return taskIds.flatMap((taskId) => {
    const agent_id = listenerOf(call, issue, taskId)
    if (!agent_id) return []
    keepReceipt(call, commentId, taskId, { agent_id, status: 'pending' })
    return agent_id
  })
}
