/*
 * Writes the comments of an issue: new ones, edits, deletions, resolving and reactions. A change
 * usually looks up the comment with its issue, raises the issue's revision, and then writes the
 * row with an announce callback, so that the event can carry the new revision. Reactions go the
 * other way round: their row is written first, and the revisions rise only if something changed.
 * Creating and editing end by notifying people and waking agents, which need the finished row.
 * Except for touchComment, the exported functions do their writes inside store.commit.
 */
import type { Comment, CommentReaction } from '@quorvel/core/types/comment.ts'
import { atLeast, type Call } from '../engine/call.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { change, insert, type News, remove } from '../engine/write.ts'
import { steerRuns } from '../runs/receipts.ts'
import { cancelRuns } from '../runs/task.ts'
import { archiveHandled } from '../inbox/archive-handled.ts'
import { bindFiles, removeFiles } from '../files/files.ts'
import { notifyMentioned, notifyOfComment, wake } from './comment-targets.ts'
import { comments, findComment, showComment, type StoredComment, threadOf } from './comment.ts'
import { findIssue, issues, type StoredIssue } from './issue.ts'
import { notify, subscribe } from './notices.ts'
import { reactionsOf } from './show.ts'

/** Increases the issue's revision, because the event of a comment contains it. Returns the new revision. */
function raiseIssue(call: Call, issue: StoredIssue, isNews: boolean): number {
  const now = call.store.now()
  return change(call, issues, issue.id, {
    always: true,
    // Without news the stored updated_at is handed back, so the revision rises but the issue keeps
    // its dates.
    fields: ({ updated_at }) => (isNews ? { updated_at: now, last_activity_at: now } : { updated_at }),
  }).revision
}

/**
 * The first call fixes the event type and the issue's revision. The function it returns takes the
 * stored row, which is what an announce callback receives.
 */
const commentNews =
  (call: Call, type: string, issue: StoredIssue, revision: number) =>
  (comment: StoredComment): News[] => [
    {
      type: `comment:${type}`,
      payload: { comment: showComment(call, comment), issue_revision: revision },
      projectId: issue.project_id,
    },
  ]

export interface CommentInput {
  content: string
  /**
   * Defaults to 'comment'. With 'system' nobody is subscribed or notified, but agents can still be
   * woken.
   */
  type?: string
  /**
   * An empty string counts as no parent.
   */
  parent_id?: string
  source_task_id?: string
  suppress_agent_ids?: string[]
  /** The runs that should read the comment while they work. */
  steer_task_ids?: string[]
  attachment_ids?: string[]
}

export function createComment(call: Call, reference: string, input: CommentInput): Comment {
  const { store, workspace, actor } = call
  return store.commit(() => {
    const issue = findIssue(call, reference)
    const { content, parent_id, source_task_id, suppress_agent_ids = [], steer_task_ids = [] } = input
    const parent = parent_id ? comments.find(store, parent_id) : undefined
    // A parent that isn't found gives undefined here, so an unknown comment and one of another
    // issue get the same refusal.
    if (parent_id && parent?.issue_id !== issue.id)
      refuse(422, 'The comment you answer does not exist any more.', { code: 'unknown_parent' })
    const issue_revision = raiseIssue(call, issue, true)
    // The id is drawn before the row exists, because the files and the steered runs are linked to
    // it first.
    const id = store.newId()
    bindFiles(call, issue, input.attachment_ids, id)
    const steered = steerRuns(call, issue, id, steer_task_ids)
    const comment = insert<StoredComment>(
      call,
      comments,
      {
        id,
        workspace_id: workspace.id,
        issue_id: issue.id,
        type: input.type ?? 'comment',
        author_type: actor.type,
        author_id: actor.id,
        content,
        ...(parent_id && { parent_id }),
        ...(source_task_id && { source_task_id }),
      },
      (created) => commentNews(call, 'created', issue, issue_revision)(created),
    )
    // A failed run has its own notification, so its system comment needs none.
    if (comment.type !== 'system') {
      subscribe(call, issue, actor, 'commenter')
      notifyOfComment(call, issue, comment)
    }
    // What steerRuns returned joins the suppressed agents, so those who get the comment during
    // their work aren't woken for it as well.
    const trigger_outcomes = wake(call, issue, comment, [...suppress_agent_ids, ...steered])
    archiveHandled(call, issue.id, 'auto_archive_commented', 'actor_acted')
    return { ...showComment(call, comment), issue_revision, trigger_outcomes }
  })
}

/**
 * Type and id must both match, because a member and an agent are told apart only by the type.
 */
const isAuthor = ({ actor }: Call, { author_type, author_id }: StoredComment) =>
  author_type === actor.type && author_id === actor.id

/** Admins can edit other users' comments. Nobody can edit those of agents. */
const mayEdit = (call: Call, comment: StoredComment) =>
  isAuthor(call, comment) || (comment.author_type === 'member' && atLeast(call, 'admin'))

export interface CommentEdit {
  content: string
  /**
   * The text on which the edit is based. An empty string is a valid base, because only undefined
   * switches the comparison off.
   */
  content_base?: string
  expected_revision?: number
  suppress_agent_ids?: string[]
  /**
   * If this is left out, the files stay as they are. An empty list counts as given.
   */
  attachment_ids?: string[]
}

export function editComment(call: Call, id: string, edit: CommentEdit): Comment {
  return call.store.commit(() => {
    const { comment: held, issue } = findComment(call, id)
    if (held.deleted_at) return gone('comment')
    const issue_revision = raiseIssue(call, issue, false)
    if (!mayEdit(call, held)) forbidden('edit this comment')
    if (edit.attachment_ids) {
      removeFiles(call, issue, id, edit.attachment_ids)
      bindFiles(call, issue, edit.attachment_ids, id)
    }
    const comment = change(call, comments, id, {
      expected: {
        ...(edit.content_base !== undefined && { content: edit.content_base }),
        ...(edit.expected_revision !== undefined && { revision: edit.expected_revision }),
      },
      fields: () => ({ content: edit.content }),
      show: (current) => showComment(call, current),
      announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
    })
    // With the old text as `before`, only people who are newly mentioned are told, not those who
    // were already named.
    notifyMentioned(call, issue, { content: comment.content, before: held.content, details: { comment_id: id } })
    const trigger_outcomes = wake(call, issue, comment, edit.suppress_agent_ids ?? [], held.content)
    return { ...showComment(call, comment), issue_revision, trigger_outcomes }
  })
}

/** Returns the deleted comments above this one that were only kept because of it. They are deleted as well. */
function emptyPlacesAbove(call: Call, comment: StoredComment): string[] {
  const found: string[] = []
  // Climbs one parent at a time, nearest first. Example: A and B are deleted, B answers A, and C
  // answers B. Deleting C gives [B, A], and the loop ends because A has no parent. If B has
  // another reply, the result is empty at the first step.
  for (let reply: StoredComment | undefined = comment; reply?.parent_id;) {
    const { id, parent_id }: StoredComment = reply
    const parent = comments.find(call.store, parent_id)
    // The comment itself is still stored at this point, so it must not count as a reason to keep
    // its parent.
    const isNeeded = threadOf(call, id).some((other) => other.parent_id === parent_id && other.id !== id)
    if (!parent?.deleted_at || isNeeded) break
    found.push(parent.id)
    reply = parent
  }
  return found
}

/** Deletes a comment with its replies. With `keepReplies`, an empty comment stays in its place. */
export function deleteComment(call: Call, id: string, keepReplies: boolean): void {
  const { store } = call
  store.commit(() => {
    const { comment, issue } = findComment(call, id)
    if (!isAuthor(call, comment) && !atLeast(call, 'admin')) forbidden('delete this comment')
    // Only runs that still wait in the queue are cancelled. The status filter leaves those that
    // have already started alone.
    for (const task of store.db.all<{ id: string }>(
      `SELECT id FROM tasks WHERE status = 'queued' AND document ->> 'trigger_comment_id' = ?`,
      [id],
    ))
      cancelRuns(call, { taskId: task.id }, { cancelled_by_comment_change: true })
    const issue_revision = raiseIssue(call, issue, false)
    // Only direct replies decide whether the place has to be kept.
    const replies = threadOf(call, id).filter(({ parent_id }) => parent_id === id)
    if (keepReplies && replies.length > 0) {
      // The row survives as an empty place that holds the thread together, so its reactions and
      // files have to be removed here. Clients get this as 'comment:updated', not as a deletion.
      store.db.run('DELETE FROM reactions WHERE subject_id = ?', [id])
      removeFiles(call, issue, id)
      change(call, comments, id, {
        fields: () => ({ content: '', deleted_at: store.now(), ...unresolved }),
        announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
      })
      return
    }
    // Collects the comment and all replies below it at any depth. UNION drops ids that were
    // already found, so the recursion ends even if rows pointed at each other.
    const under = store.db.all<{ id: string }>(
      `WITH RECURSIVE down(id) AS (SELECT ? UNION SELECT comments.id FROM comments JOIN down ON parent_id = down.id)
       SELECT id FROM down`,
      [id],
    )
    // This must be read before the removal below, because the climb needs the rows of the thread.
    const above = keepReplies ? emptyPlacesAbove(call, comment) : []
    // Replies are removed without an event of their own. Example: if A is deleted with its replies
    // B and C, three rows go, but only A is announced.
    const told = [id, ...above]
    for (const one of [...under.map((row) => row.id), ...above])
      remove(call, comments, one, {
        announce: () =>
          told.includes(one)
            ? [
                {
                  type: 'comment:deleted',
                  payload: { comment_id: one, issue_id: issue.id, issue_revision },
                  projectId: issue.project_id,
                },
              ]
            : [],
      })
  })
}

/**
 * These three fields are set together when a comment is resolved, so they are also cleared
 * together. deleteComment can use the constant although it stands further down, because it is read
 * only when the function runs.
 */
const unresolved = { resolved_at: undefined, resolved_by_type: undefined, resolved_by_id: undefined }

/** Sends a comment to the clients again when only its attached data has changed. It doesn't count as edited. */
export function touchComment(call: Call, id: string): void {
  // There is no store.commit here, so a caller that needs both writes to succeed or fail together
  // has to provide it.
  const { issue } = findComment(call, id)
  const issue_revision = raiseIssue(call, issue, false)
  change(call, comments, id, {
    always: true,
    fields: ({ updated_at }) => ({ updated_at }),
    announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
  })
}

export function resolveComment(call: Call, id: string, resolved: boolean): Comment {
  return call.store.commit(() => {
    const { issue } = findComment(call, id)
    const issue_revision = raiseIssue(call, issue, false)
    // A thread can have only one resolving comment.
    for (const other of resolved ? threadOf(call, id) : [])
      if (other.id !== id && other.resolved_at)
        change(call, comments, other.id, {
          fields: () => unresolved,
          announce: (next) => commentNews(call, 'unresolved', issue, issue_revision)(next),
        })
    // The others in the thread were cleared first, so their 'unresolved' events come before this
    // one. All of them carry the same issue revision.
    const comment = change(call, comments, id, {
      fields: () =>
        resolved
          ? { resolved_at: call.store.now(), resolved_by_type: call.actor.type, resolved_by_id: call.actor.id }
          : unresolved,
      announce: (next) => commentNews(call, resolved ? 'resolved' : 'unresolved', issue, issue_revision)(next),
    })
    return showComment(call, comment)
  })
}

export function reactToComment(call: Call, id: string, emoji: string, on: boolean): CommentReaction | undefined {
  const { store, actor } = call
  if (!emoji) refuse(400, 'Choose an emoji.', { code: 'invalid_field', field: 'emoji' })
  return store.commit(() => {
    const { issue, comment } = findComment(call, id)
    // The order matches the first four columns of the INSERT and the conditions of the DELETE, so
    // one array serves both statements.
    const same = [id, actor.type, actor.id, emoji]
    const changed = on
      ? store.db.run(
          'INSERT OR IGNORE INTO reactions (subject_id, actor_type, actor_id, emoji, id, created_at) VALUES (?, ?, ?, ?, ?, ?)',
          [...same, store.newId(), store.now()],
        )
      : store.db.run(
          'DELETE FROM reactions WHERE subject_id = ? AND actor_type = ? AND actor_id = ? AND emoji = ?',
          same,
        )
    // This is read after the write. Once the reaction has been removed, nothing is found and the
    // function returns undefined.
    const found = reactionsOf(call, id).find((one) => one.emoji === emoji && one.actor_id === actor.id)
    const reaction = found && { ...found, comment_id: id }
    // Adding a reaction twice, or removing one that isn't there, changes no row. Then no revision
    // rises and nobody is told.
    if (changed > 0) {
      raiseIssue(call, issue, false)
      change(call, comments, id, {
        always: true,
        fields: ({ updated_at }) => ({ updated_at }),
        // An added reaction is sent whole. A removed one no longer has a row, so the event names
        // it by comment, emoji and actor.
        announce: ({ revision }) => [
          {
            type: on ? 'reaction:added' : 'reaction:removed',
            payload: {
              issue_id: issue.id,
              comment_revision: revision,
              ...(on ? { reaction } : { comment_id: id, emoji, actor_type: actor.type, actor_id: actor.id }),
            },
            projectId: issue.project_id,
          },
        ],
      })
      const { author_type, author_id } = comment
      if (on) archiveHandled(call, issue.id, 'auto_archive_reacted', 'actor_acted')
      if (on && author_type === 'member')
        notify(call, issue, [author_id], { type: 'reaction_added', details: { emoji, comment_id: id } })
    }
    return reaction
  })
}
