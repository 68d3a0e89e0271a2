import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { memo } from 'react'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { useWakeupText } from '../use-wakeup-text.ts'
import { formatWakeupActivity, wakeupActivityChip } from './wakeup-activity.ts'
import { WakeupActivityIcon } from './wakeup-activity-icon.tsx'

/** Timeline entry of a wakeup. */
export const WakeupActivityRow = memo(function WakeupActivityRow({ entry }: { entry: TimelineEntry }) {
  const { t } = useT('issues')
  const text = useWakeupText()
  const { getActorName } = useActorName()
  const { actor_type, actor_id, actor_name, created_at } = entry
  const chip = wakeupActivityChip(entry, t, text, getActorName)
  return (
    <div className="flex min-h-7 items-center gap-3 px-4 py-[5px] text-label font-normal text-muted-foreground">
      <span className="grid w-6 flex-none place-items-center">
        <WakeupActivityIcon entry={entry} />
      </span>
      <span className="min-w-0 wrap-anywhere">
        {/* Rules act by themselves, so only the entries of people and agents start with a name. */}
        {actor_type !== 'system' && (
          <b className="font-medium text-foreground">{actor_name ?? getActorName(actor_type, actor_id)} </b>
        )}
        {formatWakeupActivity(entry, t, text, getActorName)}
      </span>
      {chip && (
        <Badge variant="secondary" className="max-w-48 min-w-0">
          <span className="truncate">{chip}</span>
        </Badge>
      )}
      <RelativeTime date={created_at} className="flex-none text-caption text-faint-foreground" />
    </div>
  )
})
