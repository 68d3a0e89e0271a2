/*
 * Serves the HTTP routes for an issue's timeline, its comments and their reactions. The reading
 * routes first resolve the issue with findIssue, then turn stored comments into response form with
 * showComment. The timeline also merges in activity rows from the database and adds names and
 * pictures last. The writing routes only read their input and leave the change itself to imported
 * functions. Nothing is kept here between calls.
 */
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { list, number, optional, readFields, text, textIn } from '../engine/fields.ts'
import { users } from '../engine/people.ts'
import { inWorkspace } from '../engine/routes.ts'
import { without } from '../engine/without.ts'
import { wakes } from '../issues/comment-targets.ts'
import { commentsOf, findComment, showComment, threadOf } from '../issues/comment.ts'
import { createComment, deleteComment, editComment, reactToComment, resolveComment } from '../issues/edit-comments.ts'
import { findIssue } from '../issues/issue.ts'
import { steerAgain } from '../runs/supplements.ts'
import { agents } from './agents.ts'

const idOf = ({ params }: WorkspaceCall) => params['id'] ?? ''

/** Adds the author's name and picture, which remain visible after the author has left the workspace. */
function signed({ store }: WorkspaceCall, entry: TimelineEntry): TimelineEntry {
  const { actor_type: type, actor_id: id } = entry
  // A member entry is looked up by user id and an agent entry by agent id. Any other actor type,
  // or an id that isn't found, returns the entry unchanged, without the name and picture fields.
  const actor = type === 'member' ? users.find(store, id) : type === 'agent' ? agents.find(store, id) : undefined
  return actor ? { ...entry, actor_name: actor.name, actor_avatar_url: actor.avatar_url ?? null } : entry
}

/** Longer timelines omit the oldest entries. Clients load the thread of an old comment separately. */
const NEWEST_ENTRIES = 1000

/** Returns comments and activities, oldest first. */
function timeline(call: WorkspaceCall): TimelineEntry[] {
  const issue = findIssue(call, idOf(call))
  const comments = commentsOf(call, issue.id).map((comment): TimelineEntry => {
    // The comment's own type has to be taken out here because the entry uses the type field to
    // tell comments from activities. It reappears below as comment_type, if it is set.
    const { author_type, author_id, type, ...shown } = showComment(call, comment)
    return {
      ...without(shown, 'issue_id'),
      type: 'comment',
      actor_type: author_type,
      actor_id: author_id,
      ...(type && { comment_type: type }),
    }
  })
  // The details column holds JSON text, so a row that doesn't parse makes the whole timeline fail.
  // Ordering by rowid keeps activities with equal times in the order of insertion.
  const activities = call.store.db
    .all<Omit<TimelineEntry, 'type' | 'details'> & { details: string }>(
      `SELECT id, actor_type, actor_id, action, details, created_at FROM activities WHERE issue_id = ? ORDER BY created_at, rowid`,
      [issue.id],
    )
    .map((row): TimelineEntry => ({ ...row, type: 'activity', details: JSON.parse(row.details) }))
  // The sort is stable, so at equal times activities stay ahead of comments. Times are compared as
  // text, which needs one timestamp format for both kinds. With 1200 entries, the slice drops the
  // first 200, and signed then looks up actors only for the rest.
  return [...activities, ...comments]
    .toSorted((one, other) => (one.created_at === other.created_at ? 0 : one.created_at < other.created_at ? -1 : 1))
    .slice(-NEWEST_ENTRIES)
    .map((entry) => signed(call, entry))
}

/**
 * Shared by creating and editing, so a change here affects both routes.
 */
const edited = {
  content: text(1, 100_000),
  attachment_ids: optional(list(text(1))),
  suppress_agent_ids: optional(list(text(1))),
}

/**
 * The casts through unknown switch off type checking between the field lists and the functions
 * that receive them. Whoever changes one side must change the other by hand.
 */
export const commentRoutes = [
  inWorkspace('GET /api/issues/:id/timeline', timeline),
  inWorkspace('GET /api/issues/:id/comments', (call) => {
    const issue = findIssue(call, idOf(call))
    const thread = call.query.get('thread')
    // A thread that belongs to another issue gives an empty list, not an error. An empty thread
    // parameter counts as absent and returns all comments.
    const found = thread
      ? threadOf(call, thread).filter((one) => one.issue_id === issue.id)
      : commentsOf(call, issue.id)
    return found.map((comment) => showComment(call, comment))
  }),
  inWorkspace('POST /api/issues/:id/comments', (call) =>
    createComment(
      call,
      idOf(call),
      readFields(
        {
          ...edited,
          type: optional(text(1, 40)),
          parent_id: optional(text(1)),
          steer_task_ids: optional(list(text(1))),
        },
        call.body,
        true,
      ) as unknown as Parameters<typeof createComment>[2],
    ),
  ),
  inWorkspace('POST /api/issues/:id/comments/trigger-preview', (call) => {
    const editing = textIn(call.body, 'editing_comment_id')
    // When an existing comment is being edited, its stored text goes to wakes along with the new
    // text. For a new comment this stays undefined.
    const before = editing ? findComment(call, editing).comment.content : undefined
    const { targets, blocked } = wakes(call, findIssue(call, idOf(call)), textIn(call.body, 'content'), {
      before,
      parentId: textIn(call.body, 'parent_id') || undefined,
    })
    return {
      agents: targets.flatMap(({ agentId, source }) => {
        // A target whose agent can't be found is left out, because flatMap drops the empty array.
        const agent = agents.find(call.store, agentId)
        return agent ? { id: agentId, name: agent.name, avatar_url: agent.avatar_url ?? null, source } : []
      }),
      blocked: blocked.map(({ type, id, reason }) => ({ target_type: type, target_id: id, reason_code: reason })),
    }
  }),
  inWorkspace('POST /api/issues/:id/tasks/:taskId/supplements/:commentId/retry', (call) => {
    const { taskId = '', commentId = '' } = call.params
    call.store.commit(() => steerAgain(call, findComment(call, commentId).issue, commentId, taskId))
  }),
  inWorkspace('PUT /api/comments/:id', (call) =>
    editComment(
      call,
      idOf(call),
      readFields(
        { ...edited, content_base: optional(text()), expected_revision: optional(number) },
        call.body,
        true,
      ) as unknown as Parameters<typeof editComment>[2],
    ),
  ),
  inWorkspace('DELETE /api/comments/:id', (call) =>
    deleteComment(call, idOf(call), call.query.get('keep_replies') === 'true'),
  ),
  inWorkspace('POST /api/comments/:id/resolve', (call) => resolveComment(call, idOf(call), true)),
  inWorkspace('POST /api/comments/:id/unresolve', (call) => resolveComment(call, idOf(call), false)),
  inWorkspace('POST /api/comments/:id/reactions', (call) =>
    reactToComment(call, idOf(call), textIn(call.body, 'emoji'), true),
  ),
  inWorkspace('DELETE /api/comments/:id/reactions', (call) => {
    // The braces discard the result, so this route returns nothing, while adding a reaction passes
    // the result on.
    reactToComment(call, idOf(call), call.query.get('emoji') ?? '', false)
  }),
]
