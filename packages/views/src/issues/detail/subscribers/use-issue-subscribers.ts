/*
 * Keeps one issue's subscriber list current and offers the operations that change it. The list
 * lives in the query cache: a query fills it, websocket events for this issue patch it, and a
 * reconnect refreshes it. Toggles go through `change`, which lets one request run at a time and
 * reports a failure in a toast, while unsubscribing from the subtree uses a mutation of its own.
 * The signed-in user's subscription is derived from the same list on each render.
 */
import { refresh, writeEntry } from '@quorvel/core/cache/entries.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useToggleIssueSubscriber, useUnsubscribeFromIssueSubtree } from '@quorvel/core/issues/mutations/subscribers.ts'
import { issueSubscribersOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWSEvent, useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { toast } from 'sonner'
import { type SubscriberEvent, withoutSubscriber, withSubscriber } from './apply-subscriber-event.ts'

/**
 * One shared array, so that `subscribers` keeps its identity between renders while there is no
 * data.
 */
const nobody: IssueSubscriber[] = []

/** The issue exists, so a 404 means that an older server lacks the endpoint. */
const isUnsupported = (error: unknown) => error instanceof ApiError && [404, 405].includes(error.status)

/** The subscribers of an issue, and the operations to change them. `userId` is the signed-in user. */
export function useIssueSubscribers(issueId: string, userId: string | undefined) {
  const { t } = useT('issues')
  const cache = useQueryClient()
  const key = issueKeys.subscribers(issueId)
  const { data: subscribers = nobody, isSuccess } = useQuery(issueSubscribersOptions(issueId))
  const toggle = useToggleIssueSubscriber(issueId)
  const subtree = useUnsubscribeFromIssueSubtree(issueId)

  // Builds an event handler from a list operation. Events of other issues are dropped, and while
  // no list is cached the updater returns undefined instead of making a list out of a single
  // event.
  const apply =
    (change: (held: IssueSubscriber[], event: SubscriberEvent) => IssueSubscriber[]) => (event: SubscriberEvent) => {
      if (event.issue_id === issueId) writeEntry<IssueSubscriber[]>(cache, key, (held) => held && change(held, event))
    }
  useWSEvent('subscriber:added', apply(withSubscriber))
  useWSEvent('subscriber:removed', apply(withoutSubscriber))
  useWSReconnect(() => refresh(cache, key))

  /** Allows one request at a time, so that opposite changes can't race. */
  const isChanging = useRef(false)
  // `subscribed` is the state before the change. The result is false both for a request that
  // failed and for a call ignored because another is running; only the failure shows a toast.
  const change = async (id: string, userType: IssueSubscriber['user_type'], subscribed: boolean) => {
    if (isChanging.current) return false
    isChanging.current = true
    try {
      await toggle.mutateAsync({ userId: id, userType, subscribed })
      return true
    } catch {
      toast.error(t(($) => $.detail.subscription_update_failed))
      return false
    } finally {
      isChanging.current = false
    }
  }

  // Also undefined until the list has loaded; `subscriptionKnown` tells that apart from not being
  // subscribed.
  const own = subscribers.find(({ user_type, user_id }) => user_type === 'member' && user_id === userId)
  return {
    subscribers,
    subscriptionKnown: isSuccess,
    isSubscribed: own !== undefined,
    subscriptionReason: own?.reason,
    subscriptionDelivery: own?.delivery,
    togglePending: toggle.isPending,
    subtreePending: subtree.isPending,
    toggleSubscriber: (id: string, userType: IssueSubscriber['user_type'], currentlySubscribed: boolean) =>
      void change(id, userType, currentlySubscribed),
    toggleSubscribe: () => {
      if (userId) void change(userId, 'member', own !== undefined)
    },
    /** Switches from key updates back to all events. */
    followAllActivity: async () => {
      // Passes false although the user may already be subscribed, so the request is the one that
      // `toggleSubscribe` sends for somebody without a subscription.
      if (userId && (await change(userId, 'member', false)))
        toast.success(t(($) => $.detail.key_updates_follow_all_done))
    },
    unsubscribeFromSubtree: async () => {
      if (!userId) return
      try {
        await subtree.mutateAsync({ userId, userType: 'member' })
        toast.success(t(($) => $.detail.unsubscribe_subtree_succeeded))
      } catch (error) {
        toast.error(
          isUnsupported(error)
            ? t(($) => $.detail.unsubscribe_subtree_unsupported)
            : t(($) => $.detail.unsubscribe_subtree_failed),
        )
      }
    },
  }
}
