/*
 * Stores comments in SQLite, reads them back as objects and builds the form that is shown. A row
 * passes through toComment on the way out and valuesOf on the way in, and both treat null and a
 * missing field as the same thing. Every write here also keeps a lower-cased copy of the text in
 * comment_texts in step, and ends with noteChange. Threads are not stored as such: they are worked
 * out from parent_id when asked for.
 */
import type { Comment } from '@quorvel/core/types/comment.ts'
import type { Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import type { Collection, Stored } from '../engine/records.ts'
import { gone } from '../engine/refusal.ts'
import { filesOf, showFile } from '../files/files.ts'
import { receiptsOf } from '../runs/receipts.ts'
import { findIssue, noteChange, type StoredIssue } from './issue.ts'
import { reactionsOf } from './show.ts'

export interface StoredComment extends Stored {
  workspace_id: string
  issue_id: string
  type: string
  author_type: Comment['author_type']
  author_id: string
  content: string
  source_task_id?: string
  resolved_at?: string
  resolved_by_type?: Comment['author_type']
  resolved_by_id?: string
  /** Set if the comment was deleted but has replies. It then stays without its text. */
  deleted_at?: string
}

const columns = [
  'id',
  'workspace_id',
  'issue_id',
  'parent_id',
  'type',
  'author_type',
  'author_id',
  'content',
  'source_task_id',
  'resolved_at',
  'resolved_by_type',
  'resolved_by_id',
  'deleted_at',
  'revision',
  'created_at',
  'updated_at',
] as const

/**
 * Leaves out null columns, so an optional field such as deleted_at is absent rather than null and
 * can be tested for truth. An empty text stays, since only null is dropped. The table's own seq
 * never reaches a caller.
 */
const toComment = (row: Row): StoredComment =>
  Object.fromEntries(
    Object.entries(row).filter(([field, value]) => field !== 'seq' && value !== null),
  ) as unknown as StoredComment

/**
 * Follows the order of `columns`, which the INSERT and UPDATE below rely on to match values with
 * placeholders. Only null and undefined become null, so a revision of 0 or an empty text is
 * written as it is.
 */
const valuesOf = (comment: StoredComment) => columns.map((column) => (comment[column] as string | undefined) ?? null)

export const comments: Collection<StoredComment> = {
  noun: 'comment',
  find(store, id) {
    const row = store.db.get('SELECT * FROM comments WHERE id = ?', [id])
    return row && toComment(row)
  },
  insert(store, comment) {
    store.db.run(
      `INSERT INTO comments (${columns.join(', ')}) VALUES (?${', ?'.repeat(columns.length - 1)})`,
      valuesOf(comment),
    )
    // Has to follow the INSERT above, because it looks up the seq that the new row was given. The
    // copy is lower-cased; the text in comments keeps its capitals.
    store.db.run('INSERT INTO comment_texts (rowid, content) SELECT seq, ? FROM comments WHERE id = ?', [
      comment.content.toLowerCase(),
      comment.id,
    ])
    noteChange(store, 'comment', comment)
  },
  update(store, comment) {
    store.db.run(`UPDATE comments SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`, [
      ...valuesOf(comment),
      comment.id,
    ])
    store.db.run('UPDATE comment_texts SET content = ? WHERE rowid = (SELECT seq FROM comments WHERE id = ?)', [
      comment.content.toLowerCase(),
      comment.id,
    ])
    noteChange(store, 'comment', comment)
  },
  remove(store, comment) {
    // Has to run while the comment's row still exists, or the subquery finds no seq and the copied
    // text stays behind.
    store.db.run('DELETE FROM comment_texts WHERE rowid = (SELECT seq FROM comments WHERE id = ?)', [comment.id])
    store.db.run('DELETE FROM reactions WHERE subject_id = ?', [comment.id])
    store.db.run(`DELETE FROM links WHERE kind = 'supplement' AND from_id = ?`, [comment.id])
    store.db.run('DELETE FROM comments WHERE id = ?', [comment.id])
    noteChange(store, 'comment', comment, true)
  },
}

export const showComment = (call: Pick<Call, 'store'>, comment: StoredComment): Comment => ({
  ...comment,
  reactions: reactionsOf(call, comment.id).map((reaction) => ({ ...reaction, comment_id: comment.id })),
  attachments: filesOf(call.store, 'comment_id', comment.id).map((file) => showFile(call.store, file)),
  supplements: receiptsOf(call.store, comment.id),
})

/** Returns a comment and its issue. Throws if the caller can't see them. */
export function findComment(call: Call, id: string): { comment: StoredComment; issue: StoredIssue } {
  // The comment is looked up by id alone, so the caller's access rests on findIssue.
  const comment = comments.find(call.store, id)
  return comment ? { comment, issue: findIssue(call, comment.issue_id) } : gone('comment')
}

export const commentsOf = (call: Pick<Call, 'store'>, issueId: string): StoredComment[] =>
  call.store.db
    .all('SELECT * FROM comments WHERE issue_id = ? ORDER BY created_at, seq', [issueId])
    .map((row) => toComment(row))

/** Returns the first comment of the thread, followed by all its replies. */
export function threadOf(call: Pick<Call, 'store'>, id: string): StoredComment[] {
  const { db } = call.store
  // Climbs from the given comment to the one without a parent. With A, its reply B and B's reply
  // C, asking for C collects C, B, A and picks A. UNION drops rows already seen, so the climb ends
  // even if parents form a loop.
  const root = db.get<{ id: string }>(
    `WITH RECURSIVE up(id, parent_id) AS (SELECT id, parent_id FROM comments WHERE id = ?
     UNION SELECT comments.id, comments.parent_id FROM comments JOIN up ON comments.id = up.parent_id)
     SELECT id FROM up WHERE parent_id IS NULL`,
    [id],
  )
  // Without a root it starts from the given id. For an unknown id the join with comments then
  // matches nothing, and the result is empty.
  return db
    .all(
      `WITH RECURSIVE down(id) AS (SELECT ? UNION SELECT comments.id FROM comments JOIN down ON parent_id = down.id)
       SELECT comments.* FROM comments JOIN down USING (id) ORDER BY created_at, seq`,
      [root?.id ?? id],
    )
    .map((row) => toComment(row))
}
