/*
 * Adds or removes a user's emoji reactions on comments and issues. In both hooks the presence of
 * `existing` decides the direction, and the server's answer is written to the cache on success.
 * Comment reactions then refetch the timeline whatever the outcome, whereas issue reactions
 * refetch the issue only after a failure.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { refresh } from '../../cache/entries.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { CommentReaction } from '../../types/comment.ts'
import type { IssueReaction } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { addReactionToList, patchIssueReactions, removeReactionFromList } from '../realtime/appliers.ts'
import { applyOwnCommentReaction } from '../timeline/timeline-changes.ts'

/**
 * Reactions are not written to the cache optimistically. The views find pending mutations by these keys and overlay
 * them.
 */
export const toggleCommentReactionKey = (issueId: string) => ['toggleCommentReaction', issueId] as const
export const toggleIssueReactionKey = (issueId: string) => ['toggleIssueReaction', issueId] as const

export interface CommentReactionToggle {
  commentId: string
  emoji: string
  /** The user's own reaction with this emoji, to be removed. */
  existing?: CommentReaction
}

export function useToggleCommentReaction(issueId: string) {
  const cache = useQueryClient()
  return useMutation({
    mutationKey: toggleCommentReactionKey(issueId),
    async mutationFn({ commentId, emoji, existing }: CommentReactionToggle) {
      if (!existing) return api.addReaction(commentId, emoji)
      // The removal yields undefined, so `onSuccess` can tell from `added` which direction was
      // taken.
      await api.removeReaction(commentId, emoji)
      return undefined
    },
    // Without this, the change would disappear between the end of the mutation and the refetch.
    onSuccess: (added, { commentId, existing }) =>
      applyOwnCommentReaction(cache, issueId, { commentId, added, removed: existing }),
    // Runs after failures as well, so a toggle based on an outdated view is corrected by the
    // server's timeline.
    onSettled: () => refresh(cache, issueKeys.timeline(issueId)),
  })
}

export interface IssueReactionToggle {
  emoji: string
  existing?: IssueReaction
}

export function useToggleIssueReaction(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useMutation({
    mutationKey: toggleIssueReactionKey(issueId),
    async mutationFn({ emoji, existing }: IssueReactionToggle) {
      if (!existing) return api.addIssueReaction(issueId, emoji)
      await api.removeIssueReaction(issueId, emoji)
      return undefined
    },
    onSuccess(added, { existing }) {
      // The answer's revision lets the patch be skipped when the cached issue is already as new:
      // an answer with revision 5 changes nothing in an issue at revision 5, while 6 is applied. A
      // removal brings no revision to compare.
      if (added) patchIssueReactions(cache, ws, issueId, (held) => addReactionToList(held, added), added.issue_revision)
      else if (existing)
        patchIssueReactions(cache, ws, issueId, (held) => removeReactionFromList(held, existing), undefined)
    },
    // `exact` limits the refetch to the issue's own entry and leaves out keys that merely begin
    // with the same parts.
    onError: () => refresh(cache, issueKeys.detail(ws, issueId), { exact: true }),
  })
}
