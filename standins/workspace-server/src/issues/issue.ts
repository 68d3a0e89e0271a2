/*
 * Stores issues in SQLite and finds them again. The issues collection writes the row, its search
 * text and an entry in the changes table together, so the three stay in step as long as writes go
 * through it. Rows become StoredIssue objects in toIssue, and toValue turns fields back into
 * column values. findIssue is the way in for references from a caller, because it checks the
 * workspace and what the caller may see, which find does not.
 */
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { IssuePriority, IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import type { Call } from '../engine/call.ts'
import type { Row, Value } from '../engine/database.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import type { Collection, Stored } from '../engine/records.ts'
import { gone } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { without } from '../engine/without.ts'

/** An issue as it is stored. Labels, blockers and reactions have tables of their own. */
export interface StoredIssue extends Stored {
  workspace_id: string
  number: number
  title: string
  description: string | null
  status: string
  status_category: IssueStatusCategory
  priority: IssuePriority
  priority_rank: number
  assignee_type: ActorType | null
  assignee_id: string | null
  creator_type: ActorType
  creator_id: string
  /** The user for whom an agent created the issue. */
  requester_id: string | null
  project_id: string | null
  parent_issue_id: string | null
  stage: number | null
  position: number
  start_date: string | null
  due_date: string | null
  metadata: Record<string, unknown>
  properties: Record<string, unknown>
  duplicate_of_id: string | null
  status_before_duplicate: string | null
  blocked_count: number
  last_activity_at: string
}

export const priorities: IssuePriority[] = ['urgent', 'high', 'medium', 'low', 'none']

/**
 * Both insert and update build their SQL from this list, so a field of StoredIssue that is missing
 * here would never be written. The column seq is left out on purpose of the type as well: toIssue
 * drops it, and the text index reads it directly from the table.
 */
const columns = [
  'id',
  'workspace_id',
  'number',
  'title',
  'description',
  'status',
  'status_category',
  'priority',
  'priority_rank',
  'assignee_type',
  'assignee_id',
  'creator_type',
  'creator_id',
  'requester_id',
  'project_id',
  'parent_issue_id',
  'stage',
  'position',
  'start_date',
  'due_date',
  'metadata',
  'properties',
  'duplicate_of_id',
  'status_before_duplicate',
  'blocked_count',
  'revision',
  'created_at',
  'updated_at',
  'last_activity_at',
] as const

/**
 * Both JSON columns must hold valid JSON text, because JSON.parse throws on anything else,
 * including a null column that becomes an empty object only if it is stored as one.
 */
export function toIssue(row: Row): StoredIssue {
  return {
    ...without(row, 'seq'),
    metadata: JSON.parse(String(row['metadata'])),
    properties: JSON.parse(String(row['properties'])),
  } as unknown as StoredIssue
}

/**
 * Gives the form in which a field is stored: undefined becomes null and objects become JSON text.
 * As update compares this form, two objects with equal content but a different key order count as
 * a change.
 */
const toValue = (value: unknown): Value =>
  value === undefined ? null : typeof value === 'object' && value !== null ? JSON.stringify(value) : (value as Value)

/**
 * Uses the seq of the issue as row id of the text, so the issue's row must exist before this runs.
 * Without the row, the SELECT is empty and nothing is indexed.
 */
const indexText = (store: Store, issue: StoredIssue) =>
  store.db.run('INSERT INTO issue_texts (rowid, title, description) SELECT seq, ?, ? FROM issues WHERE id = ?', [
    issue.title.toLowerCase(),
    issue.description?.toLowerCase() ?? null,
    issue.id,
  ])
/**
 * Must run while the issue's row still exists, because the row id is looked up there.
 */
const forgetText = (store: Store, issue: StoredIssue) =>
  store.db.run('DELETE FROM issue_texts WHERE rowid = (SELECT seq FROM issues WHERE id = ?)', [issue.id])

/** Records a change, so that the clients' local copies can be updated. */
export function noteChange(store: Store, kind: 'issue' | 'comment' | 'project', record: Stored, deleted = false): void {
  store.db.run('INSERT OR REPLACE INTO changes (workspace_id, kind, record_id, deleted) VALUES (?, ?, ?, ?)', [
    record.workspace_id ?? '',
    kind,
    record.id,
    deleted ? 1 : 0,
  ])
}

export const issues: Collection<StoredIssue> = {
  noun: 'issue',
  // Looks in all workspaces and doesn't check whether anyone may see the issue.
  find(store, id) {
    const row = store.db.get('SELECT * FROM issues WHERE id = ?', [id])
    return row && toIssue(row)
  },
  insert(store, issue) {
    store.db.run(
      `INSERT INTO issues (${columns.join(', ')}) VALUES (?${', ?'.repeat(columns.length - 1)})`,
      columns.map((column) => toValue(issue[column])),
    )
    indexText(store, issue)
    noteChange(store, 'issue', issue)
  },
  update(store, issue, held) {
    // Only columns whose stored form differs are written. At least one must differ, because SQL
    // doesn't allow an empty SET list.
    const changed = columns.filter((column) => toValue(issue[column]) !== toValue(held[column]))
    const isTextChanged = issue.title !== held.title || issue.description !== held.description
    // The old text has to go before the new one is added, because both have the same row id.
    if (isTextChanged) forgetText(store, issue)
    store.db.run(`UPDATE issues SET ${changed.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`, [
      ...changed.map((column) => toValue(issue[column])),
      issue.id,
    ])
    if (isTextChanged) indexText(store, issue)
    noteChange(store, 'issue', issue)
  },
  remove(store, issue) {
    forgetText(store, issue)
    // Must be deleted before the comments. Otherwise the text would belong to the next comment with the same row id.
    store.db.run('DELETE FROM comment_texts WHERE rowid IN (SELECT seq FROM comments WHERE issue_id = ?)', [issue.id])
    // These rows are found through the issue's comments, so they must be deleted while the
    // comments still exist.
    for (const [table, column] of [
      ['reactions', 'subject_id'],
      ['links', 'from_id'],
    ])
      store.db.run(`DELETE FROM ${table} WHERE ${column} IN (SELECT id FROM comments WHERE issue_id = ?)`, [issue.id])
    for (const table of [
      'issue_labels',
      'issue_blockers',
      'issue_subscribers',
      'comments',
      'activities',
      'inbox',
      'issue_unread',
    ])
      store.db.run(`DELETE FROM ${table} WHERE issue_id = ?`, [issue.id])
    // The loop above removes the blockers of this issue. This removes the issue as a blocker of
    // others.
    store.db.run('DELETE FROM issue_blockers WHERE blocker_id = ?', [issue.id])
    // Keeps a copy, which must be made before the row is deleted. SELECT * requires that both
    // tables have the same columns in the same order.
    store.db.run('INSERT INTO deleted_issues SELECT * FROM issues WHERE id = ?', [issue.id])
    store.db.run('DELETE FROM issues WHERE id = ?', [issue.id])
    noteChange(store, 'issue', issue, true)
  },
}

/** Finds an issue by id or identifier. Throws if the caller can't see it. */
export function findIssue(call: Call, reference: string): StoredIssue {
  const { store, workspace } = call
  // With the prefix ABC, the reference abc-12 is split at its last dash into abc and 12, and finds
  // the issue with number 12. If the prefix differs or the rest isn't all digits, the whole
  // reference is taken as an id.
  const dash = reference.lastIndexOf('-')
  const isIdentifier =
    reference.slice(0, dash).toUpperCase() === workspace.issue_prefix && /^\d+$/.test(reference.slice(dash + 1))
  const row = isIdentifier
    ? store.db.get('SELECT * FROM issues WHERE workspace_id = ? AND number = ?', [
        workspace.id,
        Number(reference.slice(dash + 1)),
      ])
    : store.db.get('SELECT * FROM issues WHERE id = ? AND workspace_id = ?', [reference, workspace.id])
  // An issue that doesn't exist and one that the caller can't see end in the same refusal, so the
  // answer doesn't reveal which it was.
  return row && canSee(sightOfCall(call), row['project_id'] as string | null) ? toIssue(row) : gone('issue')
}

export const identifierOf = ({ workspace }: Pick<Call, 'workspace'>, { number }: Pick<StoredIssue, 'number'>): string =>
  `${workspace.issue_prefix}-${number}`
