/*
 * Mutations for the comments of one issue: creating, editing, deleting, resolving, and sending one
 * to a running turn again. Edits and resolutions change the cached timeline before the request is
 * sent, and are undone if it fails. New and deleted comments touch the timeline only after the
 * server has answered. Creating and editing also pass along a lookup of the issue's comments on
 * the server, for the case that a response is lost. Creating, editing and deleting then refresh
 * what else depends on the issue's activity.
 */
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { saveOnce } from '../../api/save-once.ts'
import { useAuthStore } from '../../auth/auth-store.ts'
import { inRefreshBatch, refresh, writeEntry } from '../../cache/entries.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { configStore } from '../../config/config-store.ts'
import { sendTextOnce } from '../../drafts/sent-texts.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { Comment, TimelineEntry } from '../../types/comment.ts'
import { issueKeys } from '../keys.ts'
import {
  invalidateIssueOwnerProjections,
  invalidateLastActivitySortedIssueLists,
  onIssueAuxiliaryRevision,
} from '../realtime/appliers.ts'
import { reopenComment, resolveInThread } from './comment-threads.ts'
import { deleteTimelineComment, insertTimelineEntry } from '../timeline/timeline-changes.ts'
import { commentToTimelineEntry } from '../timeline/timeline-entries.ts'

type Timeline = TimelineEntry[]

/** A comment changes the issue's last activity, by which lists can be sorted. */
function refreshCommentedIssue(cache: QueryClient, ws: string, issueId: string, revision?: number): void {
  inRefreshBatch(
    cache,
    () => {
      // A missing revision and 0 are treated alike: without a number to compare, the issue's
      // projections are simply invalidated. A deletion takes this path because it passes no
      // revision.
      if (revision) onIssueAuxiliaryRevision(cache, ws, issueId, revision)
      else invalidateIssueOwnerProjections(cache, ws, issueId)
      invalidateLastActivitySortedIssueLists(cache, ws)
    },
    { atOnce: true },
  )
}

export interface NewComment {
  content: string
  type?: string
  parentId?: string | null
  attachmentIds?: string[]
  suppressAgentIds?: string[]
  /** Running turns that receive the comment. */
  steerTaskIds?: string[]
}

/** The key by which `createOnce` recognises a comment that is sent again after its response got lost. */
export const newCommentKey = (issueId: string, parentId: string | null | undefined, content: string): string =>
  `comment ${parentId ?? issueId} ${content}`

function createComment(issueId: string, comment: NewComment): Promise<Comment> {
  const here = api.here()
  const { content, type, parentId, attachmentIds, suppressAgentIds, steerTaskIds } = comment
  // Read before sending, so the lookup compares authors with the user who wrote the comment, even
  // if the store changes in the meantime.
  const userId = useAuthStore.getState().user?.id
  return sendTextOnce({
    key: newCommentKey(issueId, parentId, content),
    send: () => here.createComment(issueId, content, type, parentId, attachmentIds, suppressAgentIds, steerTaskIds),
    // Compares with the trimmed text, so "Done " finds a stored "Done". The author has to match
    // too, or the same words from somebody else would pass for this comment.
    findSame: async () =>
      (await here.listComments(issueId)).filter((one) => one.author_id === userId && one.content === content.trim()),
  })
}

export function useCreateComment(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn: (comment: NewComment) => createComment(issueId, comment),
      onSuccess(saved) {
        refreshCommentedIssue(cache, ws, issueId, saved.issue_revision)
        insertComment(cache, issueId, saved)
        // Supplements belong to running turns, so the issue's runs are reread only if the response
        // has at least one.
        if (saved.supplements?.length) refresh(cache, issueKeys.tasks(issueId))
        refresh(cache, issueKeys.commentTriggerPreview(issueId))
      },
    },
    issueId,
  )
}

/** Adds `supplements` to an entry that a realtime event inserted first, because events don't include them. */
function insertComment(cache: QueryClient, issueId: string, comment: Comment): void {
  // The insertion has to come first, so that the entry exists when the supplements are added by
  // id. An entry that already has supplements keeps them, and a timeline that isn't loaded stays
  // undefined.
  insertTimelineEntry(cache, issueId, commentToTimelineEntry(comment))
  const { id, supplements } = comment
  if (supplements?.length)
    writeEntry<Timeline>(cache, issueKeys.timeline(issueId), (entries) =>
      entries?.map((entry) => (entry.id === id && !entry.supplements?.length ? { ...entry, supplements } : entry)),
    )
}

export interface CommentEdit {
  commentId: string
  content: string
  /** All attachments that the comment has after the edit. */
  attachmentIds: string[]
  suppressAgentIds?: string[]
  /** The text that the edit started from. The server refuses the edit if the comment has changed since. */
  contentBase?: string
  expectedRevision?: number
}

/**
 * The text to save is handed to `saveOnce` together with a lookup of the comment by its id. The
 * lookup gives undefined if the comment is no longer listed.
 */
function updateComment(issueId: string, edit: CommentEdit): Promise<Comment> {
  const here = api.here()
  const { commentId, content, attachmentIds, suppressAgentIds, contentBase, expectedRevision } = edit
  return saveOnce(
    { content },
    () => here.updateComment(commentId, content, attachmentIds, suppressAgentIds, contentBase, expectedRevision),
    async () => (await here.listComments(issueId)).find(({ id }) => id === commentId),
  )
}

export function useUpdateComment(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn: (edit: CommentEdit) => updateComment(issueId, edit),
      onMutate: ({ commentId, content, attachmentIds }) =>
        beginEntryWrite<Timeline>(cache, issueKeys.timeline(issueId), (entries) =>
          entries?.map((entry) => {
            if (entry.id !== commentId) return entry
            // Only ids are known of attachments that the edit adds, so they can't be shown yet. If
            // the entry has f1 and f2 and the edit sends f2 and f3, it shows just f2 until the
            // timeline is read again.
            const attachments = entry.attachments?.filter(({ id }) => attachmentIds.includes(id))
            return { ...entry, content, attachments }
          }),
        ),
      onSuccess: ({ issue_revision }) => refreshCommentedIssue(cache, ws, issueId, issue_revision),
      // `write` is undefined if `onMutate` itself failed. This handler runs before `onSettled`, so
      // the change is undone before the write is ended.
      onError: (_error, _edit, write) => write?.undo(),
      onSettled: (_saved, _error, _edit, write) => write?.end(),
    },
    issueId,
  )
}

/** Deletes a comment. Not optimistic: the comment disappears once the server has confirmed. */
export function useDeleteComment(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const key = issueKeys.timeline(issueId)
  return useWorkspaceMutation(
    {
      async mutationFn(commentId: string) {
        // Read once for each deletion and returned as the result, so `onSuccess` changes the cache
        // by the same rule that the server was asked to apply, even if the configuration changes
        // while the request is running.
        const keepReplies = configStore.getState().commentDeleteKeepRepliesSupported
        await api.deleteComment(commentId, { keepReplies })
        return keepReplies
      },
      onSuccess(keepsReplies, commentId) {
        deleteTimelineComment(cache, issueId, commentId, keepsReplies)
        refreshCommentedIssue(cache, ws, issueId)
      },
      // Runs after a failure too, since the server may have deleted the comment although no answer
      // arrived.
      onSettled: () => refresh(cache, key),
    },
    issueId,
  )
}

export function useResolveComment(issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: ({ commentId, resolved }: { commentId: string; resolved: boolean }) =>
        resolved ? api.resolveComment(commentId) : api.unresolveComment(commentId),
      // Resolving also clears the mark of any other comment in the thread, while reopening touches
      // just this one. The time comes from the local clock and is only for display until the
      // timeline is read again.
      onMutate: ({ commentId, resolved }) =>
        beginEntryWrite<Timeline>(
          cache,
          issueKeys.timeline(issueId),
          (entries) =>
            entries &&
            (resolved
              ? resolveInThread(entries, commentId, new Date().toISOString())
              : reopenComment(entries, commentId)),
        ),
      onError: (_error, _comment, write) => write?.undo(),
      onSettled: (_answer, _error, _comment, write) => write?.end(),
    },
    issueId,
  )
}

/** Sends a comment to a running turn again. */
export function useRetryTaskSupplement(issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: ({ taskId, commentId }: { taskId: string; commentId: string }) =>
        api.retryTaskSupplement(issueId, taskId, commentId),
      // Both are reread whatever the outcome, because nothing was changed in the cache beforehand.
      onSettled() {
        refresh(cache, issueKeys.timeline(issueId))
        refresh(cache, issueKeys.tasks(issueId))
      },
    },
    issueId,
  )
}
