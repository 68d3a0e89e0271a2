import type { Store } from './store.ts'

/** Tables without a workspace column, with the column that refers to another table's rows. */
const dependents = [
  ['issue_texts', 'rowid', 'issues', 'seq'],
  ['issue_labels', 'issue_id', 'issues', 'id'],
  ['issue_blockers', 'issue_id', 'issues', 'id'],
  ['issue_subscribers', 'issue_id', 'issues', 'id'],
  ['issue_unread', 'issue_id', 'issues', 'id'],
  ['reactions', 'subject_id', 'issues', 'id'],
  ['comment_texts', 'rowid', 'comments', 'seq'],
  ['reactions', 'subject_id', 'comments', 'id'],
  ['links', 'from_id', 'comments', 'id'],
  ['task_messages', 'task_id', 'tasks', 'id'],
  ['links', 'from_id', 'records', 'id'],
] as const
const tables = [
  'issues',
  'deleted_issues',
  'comments',
  'activities',
  'inbox',
  'tasks',
  'files',
  'changes',
  'records',
] as const

/** Deletes everything that belongs to a workspace, but not the workspace itself. */
export function forgetWorkspace(store: Store, workspaceId: string): void {
  for (const [table, column, owner, key] of dependents)
    store.db.run(`DELETE FROM ${table} WHERE ${column} IN (SELECT ${key} FROM ${owner} WHERE workspace_id = ?)`, [
      workspaceId,
    ])
  for (const table of tables) store.db.run(`DELETE FROM ${table} WHERE workspace_id = ?`, [workspaceId])
}
