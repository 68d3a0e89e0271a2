import { WAKEUP_ACTIVITY_ACTIONS } from '@quorvel/core/issue-wakeups/wakeup-events.ts'
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ChevronRight } from 'lucide-react'
import { useQuery } from '@tanstack/react-query'
import { use } from 'react'
import { useStore } from 'zustand'
import { useTimelineHost } from '../timeline-host.ts'
import { TimelineViewsContext } from '../timeline-views.ts'
import { WakeupActivityRow } from '../../../issue-wakeups/timeline/wakeup-activity-row.tsx'
import { hasHandoff, LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT } from './activity-lines.ts'
import { ActivityRow } from './activity-row.tsx'

interface ActivityBlockProps {
  id: string
  entries: readonly TimelineEntry[]
  /** The last group of the issue starts expanded, with only its newest entries. */
  isLast: boolean
}

/** The activities between two comments. */
export function ActivityBlock({ id, entries, isLast }: ActivityBlockProps) {
  const { t } = useT('issues')
  const views = use(TimelineViewsContext)
  const chosen = useStore(views, ({ activityGroups }) => activityGroups[id])
  const choose = (choice: typeof chosen) =>
    views.setState(({ activityGroups }) => ({ activityGroups: { ...activityGroups, [id]: { ...chosen, ...choice } } }))
  const requesterName = useRequesterName()
  const isExpanded = chosen?.isExpanded ?? (isLast || hasHandoff(entries))
  const hidden =
    isExpanded && isLast && !chosen?.showsOlder ? Math.max(0, entries.length - LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT) : 0
  return (
    <div className="flex flex-col">
      {hidden > 0 ? (
        <BlockButton
          label={t(($) => $.activity.show_more_activities, { count: hidden })}
          onClick={() => choose({ showsOlder: true })}
        />
      ) : (
        <BlockButton
          label={t(($) => $.activity.activity_count, { count: entries.length })}
          isExpanded={isExpanded}
          onClick={() => choose({ isExpanded: !isExpanded })}
        />
      )}
      {isExpanded &&
        entries
          .slice(hidden)
          .map((entry) =>
            WAKEUP_ACTIVITY_ACTIONS.has(entry.action) ? (
              <WakeupActivityRow key={entry.id} entry={entry} />
            ) : (
              <ActivityRow key={entry.id} entry={entry} requesterName={requesterName} />
            ),
          )}
    </div>
  )
}

/** The member on whose behalf an agent created the issue. */
function useRequesterName(): string | undefined {
  const { issueId } = useTimelineHost()
  const { getActorName } = useActorName()
  const { data: requesterId } = useQuery({
    ...issueDetailOptions(useWorkspaceId(), issueId),
    // Disabled, because the issue's page already fetches the issue.
    enabled: false,
    select: ({ requester_id }) => requester_id,
  })
  return requesterId ? getActorName('member', requesterId) : undefined
}

interface BlockButtonProps {
  label: string
  isExpanded?: boolean
  onClick: () => void
}

const BlockButton = ({ label, isExpanded = false, onClick }: BlockButtonProps) => (
  <button
    type="button"
    aria-expanded={isExpanded}
    onClick={onClick}
    className="flex h-7 w-fit items-center gap-3 rounded-sm px-4 text-left text-caption text-muted-foreground hover:text-foreground"
  >
    <span className="grid w-6 place-items-center">
      <ChevronRight
        size={14}
        className={cn(
          'text-faint-foreground transition-transform motion-reduce:transition-none',
          isExpanded && 'rotate-90',
        )}
      />
    </span>
    {label}
  </button>
)
