import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { memo } from 'react'
import { RelativeTime } from '../../../layout/relative-time.tsx'
import { ActivityLead } from './activity-lead.tsx'
import { ActivityText } from './activity-text.tsx'
import { formatActivity, squadHandoffNote } from './format-activity.ts'
import { TimelineHandoff } from './timeline-handoff.tsx'

const countsItself = new Set(['task_completed', 'task_failed'])

interface ActivityRowProps {
  entry: TimelineEntry
  /** The member on whose behalf an agent created the issue. */
  requesterName: string | undefined
}

export const ActivityRow = memo(function ActivityRow({ entry, requesterName }: ActivityRowProps) {
  const { t } = useT('issues')
  const locale = useLocale()
  const { getActorName } = useActorName()
  const resolveStatusLabel = useStatusLabel(useWorkspaceId())
  const { action = '', details, actor_type, actor_id, actor_name, coalesced_count: count = 1, created_at } = entry
  const text = formatActivity(entry, { t, locale, resolveStatusLabel, resolveActorName: getActorName, requesterName })
  const [toType, toId] = [details?.['to_type'], details?.['to_id']]
  const about = typeof toType === 'string' && typeof toId === 'string' ? getActorName(toType, toId) : undefined
  const note = action === 'squad_handoff' ? squadHandoffNote(entry, t) : undefined
  return (
    <>
      <div className="flex min-h-7 items-center gap-3 px-4 py-[5px] text-label font-normal text-muted-foreground">
        <span className="grid w-6 flex-none place-items-center">
          <ActivityLead entry={entry} />
        </span>
        <span className="min-w-0 wrap-anywhere">
          <b className="font-medium text-foreground">{actor_name ?? getActorName(actor_type, actor_id)}</b>{' '}
          <ActivityText entry={entry} text={text} about={about} />
        </span>
        {note && <Badge variant="secondary">{note}</Badge>}
        {count > 1 && !countsItself.has(action) && (
          <Badge variant="secondary">{t(($) => $.activity.coalesced_badge, { count })}</Badge>
        )}
        <RelativeTime date={created_at} className="flex-none text-caption text-faint-foreground" />
      </div>
      {action === 'status_changed' && <TimelineHandoff details={details} />}
    </>
  )
})
