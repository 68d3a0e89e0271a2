/*
 * Connects the reactions of one issue and the signed-in user to the shared reaction bar.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useIssueReactions } from '@quorvel/core/issues/timeline/use-issue-reactions.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { ReactionBar } from '@quorvel/ui/components/emoji/reaction-bar.tsx'

/** Reactions to the issue. While there are none, the button to add one shows on hover or focus of the description. */
export function IssueReactions({ issueId }: { issueId: string }) {
  // Undefined without a user, in which case the picker for adding a reaction is left out.
  const userId = useAuthStore(({ user }) => user?.id)
  const { getActorName } = useActorName()
  const { reactions, toggleReaction } = useIssueReactions(issueId, userId)
  // The empty bar is positioned absolutely and takes no space. It is transparent rather than
  // unmounted, so keyboard focus can still reach it and reveal it. The first reaction moves it
  // into the normal flow.
  const isEmpty = reactions.length === 0
  return (
    <ReactionBar
      reactions={reactions}
      currentUserId={userId}
      onToggle={toggleReaction}
      getActorName={getActorName}
      showPicker={userId !== undefined}
      className={cn(
        isEmpty
          ? 'absolute top-full -mt-1.5 -ml-1 opacity-0 transition-opacity group-hover/description:opacity-100 focus-within:opacity-100 has-data-popup-open:opacity-100 pointer-coarse:opacity-100'
          : 'mt-2',
      )}
    />
  )
}
