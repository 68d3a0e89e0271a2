/*
 * Changes who follows an issue, either for that issue alone or for it and everything below it. The
 * toggle writes the expected subscriber list to the cache before its request, undoes that on
 * failure and ends the write once the request has settled. The subtree variant writes nothing
 * ahead and relies on refetching. Both finish, even after an error, by refreshing the lists that
 * depend on what a member follows.
 */
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { refresh } from '../../cache/entries.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { IssueSubscriber } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { subscribedIssueKeys } from '../side-keys.ts'

interface Follower {
  userId: string
  userType: IssueSubscriber['user_type']
}

/** Refetches the lists of issues that the user follows. */
export function refreshSubscribedIssues(cache: QueryClient, ws: string): void {
  refresh(cache, subscribedIssueKeys.all(ws))
  refresh(cache, issueKeys.sidebarAll(ws))
  refresh(cache, issueKeys.tableAll(ws))
}

function refreshWhatMemberFollows(cache: QueryClient, ws: string, { userType }: Follower): void {
  if (userType === 'member' && ws) refreshSubscribedIssues(cache, ws)
}

/** Subscribes a person to the issue or unsubscribes them. `subscribed` is the state before the change. */
export function useToggleIssueSubscriber(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn: ({ userId, userType, subscribed }: Follower & { subscribed: boolean }) =>
        subscribed
          ? api.unsubscribeFromIssue(issueId, userId, userType)
          : api.subscribeToIssue(issueId, userId, userType),
      // Without a cached list, unsubscribing yields undefined, while subscribing yields a list
      // with just the new follower.
      onMutate: ({ subscribed, ...follower }) =>
        beginEntryWrite<IssueSubscriber[]>(cache, issueKeys.subscribers(issueId), (held) =>
          subscribed ? held?.filter((other) => !isSame(other, follower)) : withFollower(held ?? [], issueId, follower),
        ),
      // Runs before `onSettled`, so the undo happens while the write is still open.
      onError: (_error, _follower, write) => write?.undo(),
      onSettled(_answer, _error, follower, write) {
        write?.end()
        refreshWhatMemberFollows(cache, ws, follower)
      },
    },
    issueId,
  )
}

/**
 * An id counts only together with its type: the same id under another type is a different
 * subscriber.
 */
const isSame = (subscriber: IssueSubscriber, { userId, userType }: Follower) =>
  subscriber.user_id === userId && subscriber.user_type === userType

/**
 * Someone already in the list keeps their entry and place, so no duplicate appears; only the
 * reason and `delivery` are reset. Anyone else is appended, with the local time as `created_at`.
 */
function withFollower(held: IssueSubscriber[], issueId: string, follower: Follower): IssueSubscriber[] {
  if (held.some((other) => isSame(other, follower)))
    return held.map((other) => (isSame(other, follower) ? { ...other, reason: 'manual', delivery: undefined } : other))
  const { userId: user_id, userType: user_type } = follower
  return [...held, { issue_id: issueId, user_type, user_id, reason: 'manual', created_at: new Date().toISOString() }]
}

/** Unsubscribes from the issue and all issues below it. Only the server knows which ones those are. */
export function useUnsubscribeFromIssueSubtree(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn: ({ userId, userType }: Follower) => api.unsubscribeFromIssueSubtree(issueId, userId, userType),
      onSettled(_answer, _error, follower) {
        // Uses the key for all issues, because the cached list of any issue in the subtree may
        // have changed.
        refresh(cache, issueKeys.subscribersAll())
        refreshWhatMemberFollows(cache, ws, follower)
      },
    },
    issueId,
  )
}
