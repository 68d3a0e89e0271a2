import { useMutationState, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { Issue, IssueReaction } from '../../types/issue.ts'
import { toggleIssueReactionKey, useToggleIssueReaction, type IssueReactionToggle } from '../mutations/reactions.ts'
import { issueDetailOptions } from '../refs/issue-detail.ts'
import { findOwnReaction, withPendingToggles } from './pending-reactions.ts'

const noReactions: IssueReaction[] = []
const selectReactions = ({ reactions }: Issue): IssueReaction[] => reactions ?? noReactions

/** Reactions to the issue itself, including pending ones. */
export function useIssueReactions(issueId: string, userId: string | undefined) {
  const ws = useWorkspaceId()
  const { data: saved = noReactions, isLoading } = useQuery({
    ...issueDetailOptions(ws, issueId),
    select: selectReactions,
  })
  const toggles = useMutationState({
    filters: { mutationKey: toggleIssueReactionKey(issueId), status: 'pending' },
    select: ({ state }) => state.variables as IssueReactionToggle,
  })
  const { mutate } = useToggleIssueReaction(issueId)
  const reactions = useMemo(
    () => (toggles.length > 0 ? withPendingToggles(saved, toggles, userId, {}) : saved),
    [saved, toggles, userId],
  )
  const toggleReaction = (emoji: string) => {
    if (!userId) return
    const existing = findOwnReaction(saved, userId, emoji)
    mutate({ emoji, ...(existing && { existing }) })
  }
  return { reactions, loading: isLoading, toggleReaction }
}
