/*
 * Covers an issue's comments: reading the timeline, writing, resolving, reacting, previewing which
 * agents a comment would start, and creating a sub-issue from a comment. Lists and the trigger
 * preview fall back to empty results when malformed, whereas reactions and sub-issues reject.
 * Created and updated comments are passed on with asItIs instead of the comment schema. A
 * sub-issue takes two steps: the preview supplies a capture token, which the creation request must
 * carry.
 */
import { z } from 'zod'
import type { Comment, CommentReaction, TimelineEntry } from '../../types/comment.ts'
import type { Issue } from '../../types/issue.ts'
import type { AgentTask } from '../../types/task.ts'
import { ApiError } from '../api-error.ts'
import type { Http } from '../http.ts'
import { flag, listOf, maybe, record, text, textOrNull, word } from './fields.ts'
import { createWithProperties, type IssueCreateInput } from './issue-create.ts'
import { IssueSchema } from './issue-schema.ts'
import type { QuickCreateIssueInput } from './issues.ts'
import { asItIs, callsOf, onlySet, orElse, orFail } from './shapes.ts'
import { AgentTaskSchema } from './tasks.ts'

const CommentSchema: z.ZodType<Comment> = record({
  id: z.string(),
  issue_id: text,
  content: text,
  author_type: word<Comment['author_type']>(),
  author_id: text,
  created_at: text,
})
const TimelineEntrySchema: z.ZodType<TimelineEntry> = record({
  type: word<TimelineEntry['type']>(),
  id: z.string(),
  actor_type: word<TimelineEntry['actor_type']>(),
  actor_id: text,
  created_at: text,
})
/**
 * The emoji is required along with the id, because removeReaction identifies a reaction by comment
 * and emoji, not by its id.
 */
const CommentReactionSchema: z.ZodType<CommentReaction> = record({
  id: z.string(),
  comment_id: text,
  emoji: z.string(),
  actor_type: word<CommentReaction['actor_type']>(),
  actor_id: text,
})

/** The agents that a comment would start, and those that it may not start. */
export type CommentTriggerPreview = z.infer<typeof CommentTriggerPreviewSchema>
/**
 * `agents` must be present, while `blocked` may be missing. The preview's fallback has no agents,
 * so a malformed answer looks like a comment that starts nobody.
 */
const CommentTriggerPreviewSchema = record({
  agents: z.array(record({ id: z.string(), name: text, avatar_url: textOrNull, source: text })),
  blocked: maybe(z.array(record({ target_type: text, target_id: text, reason_code: text }))),
})

/** What an issue that is created from a comment stores about its source. */
export type SourceContextPreview = z.infer<typeof SourceContextPreviewSchema>
const SourceContextPreviewSchema = record({
  source_issue: record({ identifier: text, title: text, description: text }),
  comment_thread: listOf(
    record({
      id: z.string(),
      author: maybe(record({ name: text })),
      content: text,
      created_at: text,
      deleted: flag,
    }),
  ),
  anchor_comment_id: text,
  /** Sent with the creation request. The server refuses it if the source has changed meanwhile. */
  capture_token: z.string(),
})

/**
 * The issue input leaves out the parent, so the caller cannot name one. The comment in the path is
 * what ties the new issue to its source.
 */
interface ManualSubIssue {
  mode: 'manual'
  capture_token: string
  issue: Omit<IssueCreateInput, 'parent_issue_id'>
}

/**
 * The agent variant carries a quick-create input instead of a finished issue, and its answer is a
 * task, not an issue.
 */
interface AgentSubIssue {
  mode: 'agent'
  capture_token: string
  quick_create: Omit<QuickCreateIssueInput, 'parent_issue_id'>
}

export function commentsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)

  // The overloads tie the mode to the result: 'manual' gives an Issue and 'agent' an AgentTask.
  // Both modes use the same route, so a new mode needs its own overload and its own branch with a
  // matching schema.
  function createCommentSubIssue(anchorCommentId: string, data: ManualSubIssue): Promise<Issue>
  function createCommentSubIssue(anchorCommentId: string, data: AgentSubIssue): Promise<AgentTask>
  async function createCommentSubIssue(anchorCommentId: string, data: ManualSubIssue | AgentSubIssue) {
    // The whole input is the body, including `mode` and `capture_token`. The label adds the mode,
    // since the route alone does not tell the two kinds of request apart.
    const sent = { id: anchorCommentId, body: data, label: `POST /api/comments/:id/sub-issues (${data.mode})` }
    try {
      // The await matters in both branches: returning the bare promise would let its rejection
      // bypass the catch below.
      if (data.mode === 'agent')
        return await create(
          'POST /api/comments/:id/sub-issues',
          orFail(AgentTaskSchema, 'Invalid quick-create response'),
          sent,
        )
      // createWithProperties gets the issue input and a callback that sends the request. The
      // callback posts `sent`, not the bare issue, so that the capture token goes along.
      return await createWithProperties(http, data.issue, () =>
        create('POST /api/comments/:id/sub-issues', orFail(IssueSchema, 'Invalid sub-issue response'), sent),
      )
    } catch (error) {
      // A 404 or 405 is taken to mean that the server does not have this route. Other errors, such
      // as a refused capture token with another status, are thrown on unchanged.
      if (!(error instanceof ApiError) || (error.status !== 404 && error.status !== 405)) throw error
      // The status is kept, and the code lets a caller recognize this case without comparing
      // message texts.
      throw new ApiError('Source-context sub-issues require a newer server', error.status, error.statusText, {
        code: 'source_context_server_unsupported',
      })
    }
  }

  return {
    /** Comments and activities of an issue. */
    listIssueTimeline: (issueId: string) =>
      read('GET /api/issues/:issueId/timeline', orElse(z.array(TimelineEntrySchema), []), { issueId }),

    /** `thread` is the id of a comment and limits the list to its thread. */
    listComments: (issueId: string, options: { thread?: string } = {}) =>
      read('GET /api/issues/:issueId/comments', orElse(z.array(CommentSchema), []), {
        issueId,
        query: { thread: options.thread },
      }),

    // Optional fields are left out of the body when they have nothing to say. With `attachmentIds`
    // [] and `steerTaskIds` ['t1'], the only list sent is steer_task_ids.
    createComment: (
      issueId: string,
      content: string,
      type = 'comment',
      parentId?: string | null,
      attachmentIds?: string[],
      suppressAgentIds?: string[],
      steerTaskIds?: string[],
    ) =>
      create('POST /api/issues/:issueId/comments', asItIs<Comment>(), {
        issueId,
        body: {
          content,
          type,
          ...onlySet({ parent_id: parentId }),
          ...unlessEmpty({
            attachment_ids: attachmentIds,
            suppress_agent_ids: suppressAgentIds,
            steer_task_ids: steerTaskIds,
          }),
        },
      }),

    /** The server refuses an edit whose base text or revision is outdated. */
    updateComment: (
      commentId: string,
      content: string,
      attachmentIds?: string[],
      suppressAgentIds?: string[],
      contentBase?: string,
      expectedRevision?: number,
    ) =>
      read('PUT /api/comments/:commentId', asItIs<Comment>(), {
        commentId,
        body: {
          content,
          attachment_ids: attachmentIds,
          ...unlessEmpty({ suppress_agent_ids: suppressAgentIds }),
          content_base: contentBase,
          expected_revision: expectedRevision,
        },
      }),

    /** Deletes a comment and, unless `keepReplies` is set, its replies. */
    deleteComment: (commentId: string, options: { keepReplies?: boolean } = {}) =>
      send('DELETE /api/comments/:commentId', {
        commentId,
        query: { keep_replies: options.keepReplies ? 'true' : undefined },
      }),

    resolveComment: (commentId: string) => send('POST /api/comments/:commentId/resolve', { commentId }),

    unresolveComment: (commentId: string) => send('POST /api/comments/:commentId/unresolve', { commentId }),

    addReaction: (commentId: string, emoji: string) =>
      read('POST /api/comments/:commentId/reactions', orFail(CommentReactionSchema, 'Invalid reaction response'), {
        commentId,
        body: { emoji },
      }),

    // The emoji travels in the query here, whereas addReaction sends it in the body.
    removeReaction: (commentId: string, emoji: string) =>
      send('DELETE /api/comments/:commentId/reactions', { commentId, query: { emoji } }),

    // The draft's text goes in the body, hence a POST; `readOnly` marks the request as one that
    // changes nothing. When an existing comment is being edited, its id is passed as
    // `editingCommentId`.
    previewCommentTriggers: (
      issueId: string,
      content: string,
      parentId?: string | null,
      editingCommentId?: string | null,
    ) =>
      read('POST /api/issues/:id/comments/trigger-preview', orElse(CommentTriggerPreviewSchema, { agents: [] }), {
        id: issueId,
        readOnly: true,
        body: { content, ...onlySet({ parent_id: parentId, editing_comment_id: editingCommentId }) },
      }),

    // Call this before createCommentSubIssue, which needs the returned `capture_token`. A fallback
    // could not supply a valid one, so a malformed preview rejects.
    getCommentSubIssuePreview: (anchorCommentId: string) =>
      read(
        'GET /api/comments/:id/sub-issue-preview',
        orFail(SourceContextPreviewSchema, 'Invalid source context preview response'),
        { id: anchorCommentId },
      ),

    createCommentSubIssue,

    /** Sends a comment to the active run again after that has failed. */
    retryTaskSupplement: (issueId: string, taskId: string, commentId: string) =>
      send('POST /api/issues/:issueId/tasks/:taskId/supplements/:commentId/retry', {
        issueId,
        taskId,
        commentId,
      }),
  }
}

/**
 * Drops lists that are undefined or have no entries: { a: [], b: ['x'], c: undefined } becomes {
 * b: ['x'] }. Do not use it where an empty list has a meaning of its own: updateComment passes
 * `attachment_ids` around it, so an empty list stays in the body there.
 */
const unlessEmpty = (lists: Record<string, string[] | undefined>) =>
  Object.fromEntries(Object.entries(lists).filter(([, list]) => list?.length))
