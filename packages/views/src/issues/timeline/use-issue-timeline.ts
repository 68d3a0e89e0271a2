import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { wordlessFailure } from '@quorvel/core/api/wordless-failure.ts'
import {
  useCreateComment,
  useDeleteComment,
  useResolveComment,
  useUpdateComment,
  type NewComment,
} from '@quorvel/core/issues/mutations/comments.ts'
import { useToggleCommentReaction } from '@quorvel/core/issues/mutations/reactions.ts'
import { mentionLabelsByTarget } from '@quorvel/core/issues/timeline/comment-mentions.ts'
import { findOwnReaction } from '@quorvel/core/issues/timeline/pending-reactions.ts'
import { useIssueTimelineData } from '@quorvel/core/issues/timeline/use-issue-timeline-data.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import type { Comment } from '@quorvel/core/types/comment.ts'
import { useEffect, useMemo } from 'react'
import { toast } from 'sonner'
import { blockedShortReasonLabel } from '../../editor/extensions/mention/blocked-reason-label.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

/** Warns about mentioned agents that the server refused to start. */
function warnOfUnhandled({ trigger_outcomes = [], content }: Comment, t: Lookup): void {
  const unhandled = trigger_outcomes.filter(({ status }) => status === 'blocked')
  const [first] = unhandled
  if (!first) return
  const name = mentionLabelsByTarget(content).get(`${first.target_type}:${first.target_id}`)
  toast.warning(
    unhandled.length === 1 && name
      ? t(($) => $.comment.posted_partial_trigger_named, {
          name,
          reason: blockedShortReasonLabel(first.reason_code, t),
        })
      : t(($) => $.comment.posted_partial_trigger, { count: unhandled.length }),
  )
}

export type CommentActions = ReturnType<typeof useIssueTimeline>['actions']

/** The timeline of an issue, and the operations on its comments. `actions` keeps its identity. */
export function useIssueTimeline(issueId: string, userId: string | undefined, focusCommentId: string | undefined) {
  const { t } = useT('issues')
  const data = useIssueTimelineData(issueId, userId, focusCommentId)
  const { mutateAsync: create } = useCreateComment(issueId)
  const { mutateAsync: update } = useUpdateComment(issueId)
  const { mutateAsync: remove } = useDeleteComment(issueId)
  const { mutateAsync: resolve } = useResolveComment(issueId)
  const { mutate: toggle } = useToggleCommentReaction(issueId)
  const failureText = useFailureText()
  /** The reason if the server has refused, or else that the text wasn't sent. */
  const textOf = (error: unknown, otherwise: string) => {
    const kind = wordlessFailure(error)
    return kind && kind !== 'refused' ? otherwise : failureText(error, otherwise)
  }
  const latest = useLatest({ merged: data.merged, userId, t, textOf })

  const { threadError } = data
  useEffect(() => {
    if (hasStatus(threadError, 404)) toast.info(t(($) => $.source_context.source_unavailable))
    else if (threadError) toast.error(t(($) => $.detail.comments_load_failed))
  }, [threadError, t])

  const actions = useMemo(() => {
    const post = async (comment: NewComment, failure: string): Promise<string | false> => {
      const { userId: author, t: texts } = latest.current
      if (comment.content.trim() === '' || !author) return false
      try {
        const saved = await create(comment)
        warnOfUnhandled(saved, texts)
        return saved.id
      } catch (error) {
        toast.error(latest.current.textOf(error, failure))
        return false
      }
    }
    const routed = (attachmentIds?: string[], suppressAgentIds?: string[], steerTaskIds?: string[]) => ({
      ...(attachmentIds && { attachmentIds }),
      ...(suppressAgentIds && { suppressAgentIds }),
      ...(steerTaskIds && { steerTaskIds }),
    })
    return {
      /** Resolves to the id of the new comment, or to false when nothing was posted. */
      submitComment: (content: string, ...routing: Parameters<typeof routed>) =>
        post(
          { content, ...routed(...routing) },
          latest.current.t(($) => $.comment.send_failed),
        ),
      submitReply: (parentId: string, content: string, ...routing: Parameters<typeof routed>) =>
        post(
          { content, type: 'comment', parentId, ...routed(...routing) },
          latest.current.t(($) => $.comment.send_reply_failed),
        ),
      /** Rejects with the server's error, which the editor handles. */
      editComment: async (
        commentId: string,
        content: string,
        attachmentIds: string[],
        suppressAgentIds: string[] | undefined,
        contentBase: string,
      ) => {
        const saved = await update({
          commentId,
          content,
          attachmentIds,
          contentBase,
          ...(suppressAgentIds && { suppressAgentIds }),
        })
        warnOfUnhandled(saved, latest.current.t)
      },
      deleteComment: async (commentId: string) => {
        await remove(commentId).catch((error: unknown) =>
          toast.error(
            latest.current.textOf(
              error,
              latest.current.t(($) => $.comment.delete_failed),
            ),
          ),
        )
      },
      toggleResolveComment: async (commentId: string, resolved: boolean) => {
        const { t: texts } = latest.current
        await resolve({ commentId, resolved }).catch((error: unknown) =>
          toast.error(
            latest.current.textOf(
              error,
              resolved
                ? texts(($) => $.comment.resolve.resolve_failed)
                : texts(($) => $.comment.resolve.unresolve_failed),
            ),
          ),
        )
      },
      toggleReaction: (commentId: string, emoji: string) => {
        const { merged, userId: user } = latest.current
        if (!user) return
        const existing = findOwnReaction(merged.find(({ id }) => id === commentId)?.reactions, user, emoji)
        toggle({ commentId, emoji, ...(existing && { existing }) })
      },
    }
  }, [create, update, remove, resolve, toggle, latest])

  return { ...data, actions }
}
