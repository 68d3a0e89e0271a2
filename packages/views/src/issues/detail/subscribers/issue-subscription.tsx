import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { useQuery } from '@tanstack/react-query'
import { Bell, BellOff, BellMinus } from 'lucide-react'
import { KeyUpdatesSubscriptionBadge } from './key-updates-subscription-badge.tsx'
import { SubscriberAvatars } from './subscriber-avatars.tsx'
import { SubscriberPopoverContent } from './subscriber-popover-content.tsx'
import { useIssueSubscribers } from './use-issue-subscribers.ts'

/** The bell in the header: subscribes the reader, and lists the other subscribers. */
export function IssueSubscription({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id)
  const subscription = useIssueSubscribers(issueId, userId)
  const { subscribers, isSubscribed, subscriptionKnown, togglePending } = subscription
  const { data: members = [] } = useQuery(memberListOptions(ws))
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const { data: children } = useQuery(childIssuesOptions(ws, issueId))
  const own = isSubscribed ? t(($) => $.detail.unsubscribe) : t(($) => $.detail.subscribe)
  return (
    <>
      <KeyUpdatesSubscriptionBadge
        delivery={subscription.subscriptionDelivery}
        pending={togglePending}
        onFollowAll={() => void subscription.followAllActivity()}
      />
      <Popover>
        <PopoverTrigger
          render={
            <IconButton label={t(($) => $.detail.change_subscribers)} tooltipSide="bottom">
              {isSubscribed || !subscriptionKnown ? <Bell /> : <BellOff />}
            </IconButton>
          }
        />
        <PopoverContent align="end" className="w-64 gap-0 overflow-hidden p-0">
          <SubscriberPopoverContent
            members={members}
            agents={agents}
            subscribers={subscribers}
            toggleSubscriber={subscription.toggleSubscriber}
            togglesDisabled={!subscriptionKnown || togglePending}
            t={t}
            header={
              <>
                {subscribers.length > 0 && (
                  <div className="px-2 py-1.5 [--avatar-ring:var(--popover)]">
                    <SubscriberAvatars subscribers={subscribers} />
                  </div>
                )}
                <button
                  type="button"
                  disabled={!subscriptionKnown || togglePending}
                  className={headerRow}
                  onClick={subscription.toggleSubscribe}
                >
                  {isSubscribed ? <BellOff size={14} /> : <Bell size={14} />}
                  {own}
                </button>
                {isSubscribed && children && children.length > 0 && (
                  <button
                    type="button"
                    disabled={subscription.subtreePending}
                    className={headerRow}
                    onClick={() => void subscription.unsubscribeFromSubtree()}
                  >
                    <BellMinus size={14} className="flex-none" />
                    {t(($) => $.detail.unsubscribe_subtree)}
                  </button>
                )}
              </>
            }
          />
        </PopoverContent>
      </Popover>
    </>
  )
}

const headerRow = `${menuRow} h-auto min-h-8 w-full py-1 text-left enabled:hover:bg-accent disabled:opacity-50`
