/*
 * Converts stored runs to the form that clients get, describes their changes as events and cancels
 * them. A run is stored partly in columns and partly as JSON in its document column, and toTask
 * merges the two. cancelRuns saves the end of a run first, then builds the returned task and its
 * event from the same values.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { users } from '../engine/people.ts'
import { without } from '../engine/without.ts'
import { tell } from '../engine/write.ts'
import type { StoredIssue } from '../issues/issue.ts'

export const openStates = ['queued', 'dispatched', 'running', 'deferred', 'waiting_local_directory']
/**
 * A status that is missing from this list can't be cancelled by cancelRuns.
 */
const isOpen = `status IN ('${openStates.join("', '")}')`

export function toTask(row: Row): AgentTask {
  // Without its nulls, a column can't hide a value of the same name in the document.
  const columns = Object.entries(without(row, 'document', 'workspace_id', 'step', 'next_at')).filter(
    ([, value]) => value !== null,
  )
  const document = JSON.parse(String(row['document'])) as Record<string, unknown>
  // These fields serve only the server and don't reach the client.
  const known = without(document, 'initiator_id', 'new_issue', 'source_context', 'practice')
  // A run on an issue can read new comments while it works.
  const listens = row['status'] === 'running' && row['issue_id'] !== null && { can_supplement: true }
  const kind = document['source'] === 'quick_create' && { kind: 'quick_create' }
  // Later parts win, so a column overrides the document. A run without an issue keeps the default
  // issue_id, because its null was removed above.
  return { issue_id: '', ...known, ...kind, ...listens, ...Object.fromEntries(columns) } as AgentTask
}

/**
 * Optional ids are omitted when the run has none. Fields in `more` come last and can replace the
 * others.
 */
export const taskNews = (
  type: string,
  task: AgentTask,
  issue: Pick<StoredIssue, 'project_id'> | undefined,
  more = {},
) => ({
  type: `task:${type}`,
  payload: {
    task_id: task.id,
    agent_id: task.agent_id,
    ...(task.issue_id && { issue_id: task.issue_id }),
    ...(task.chat_session_id && { chat_session_id: task.chat_session_id }),
    ...(task.doc_id && { doc_id: task.doc_id }),
    ...more,
  },
  ...(issue && { projectId: issue.project_id }),
})

/** Cancels the agent's active and queued runs, on one issue or on all. */
export function cancelRuns(
  call: Call,
  { agentId, issueId, taskId }: { agentId?: string; issueId?: string; taskId?: string },
  why: Partial<AgentTask> = {},
): AgentTask[] {
  const { store, workspace, actor } = call
  const name = users.find(store, actor.id)?.name
  // An omitted filter becomes null and then applies to all rows, so an empty object cancels each
  // open run in the workspace.
  const open = store.db.all(
    `SELECT * FROM tasks WHERE workspace_id = ?1 AND ${isOpen} AND (?2 IS NULL OR agent_id = ?2)
     AND (?3 IS NULL OR issue_id = ?3) AND (?4 IS NULL OR id = ?4)`,
    [workspace.id, agentId ?? null, issueId ?? null, taskId ?? null],
  )
  return open.map((row) => {
    // The given reasons come last, so they can even replace cancelled_by.
    const document = {
      ...JSON.parse(String(row['document'])),
      cancelled_by: { ...(actor satisfies ActorRef), ...(name && { name }) },
      ...why,
    }
    const ended = { ...row, status: 'cancelled', completed_at: store.now(), document: JSON.stringify(document) }
    // Clearing next_at leaves no time for a next step. The copy in `ended` keeps the old value,
    // but toTask drops that field.
    store.db.run('UPDATE tasks SET status = ?, completed_at = ?, document = ?, next_at = NULL WHERE id = ?', [
      ended.status,
      ended.completed_at,
      ended.document,
      String(row['id']),
    ])
    const task = toTask(ended)
    const issue = store.db.get<{ project_id: string | null }>('SELECT project_id FROM issues WHERE id = ?', [
      task.issue_id,
    ])
    tell(call, [taskNews('cancelled', task, issue)])
    return task
  })
}
