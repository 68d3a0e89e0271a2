import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { IssueUnreadMark } from '@quorvel/core/types/inbox.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'

/** Dot on a row whose issue has unread changes. Its tooltip names who made them. */
export function IssueUnreadDot({ unread }: { unread: IssueUnreadMark }) {
  const { t } = useT('issues')
  const names = useActorName()
  const timeAgo = useTimeAgo()
  const { outcome, agent_id: agentId, created_at: createdAt } = unread
  const labelOf = () => {
    if (outcome === 'manual' || !agentId) return t(($) => $.agent_activity.unread_manual)
    const values = { agent: names.getActorName('agent', agentId), time: timeAgo(createdAt ?? '') }
    return outcome === 'failed'
      ? t(($) => $.agent_activity.unread_failed, values)
      : t(($) => $.agent_activity.unread_completed, values)
  }
  const label = labelOf()
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <span role="img" aria-label={label} className="relative z-1 grid size-4 flex-none place-items-center">
          <span className="size-1.5 rounded-full bg-brand" />
        </span>
      }
    />
  )
}
