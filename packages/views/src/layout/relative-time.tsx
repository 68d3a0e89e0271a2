/*
 * Renders a time as relative text that is computed again on a shared tick, with the full date in a
 * tooltip that follows the locale and the viewing time zone.
 */
import { subscribeToPresenceTick } from '@quorvel/core/agents/presence-tick.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { useSyncExternalStore } from 'react'

interface RelativeTimeProps {
  /** The time as an ISO string. */
  date: string
  className?: string
}

/** Shows how long ago a time was, and updates itself. The tooltip shows the exact time. */
export function RelativeTime({ date, className }: RelativeTimeProps) {
  const timeAgo = useTimeAgo()
  // The text itself is the snapshot, so a tick causes a new render only if the wording has
  // changed.
  const shown = useSyncExternalStore(subscribeToPresenceTick, () => timeAgo(date))
  return (
    <DeferredTooltip
      content={<WholeTime date={date} />}
      trigger={
        <time dateTime={date} className={className}>
          {shown}
        </time>
      }
    />
  )
}

function WholeTime({ date }: { date: string }) {
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  // `format` throws a RangeError for an invalid date, so text that can't be parsed is shown as it
  // is.
  return Number.isNaN(Date.parse(date))
    ? date
    : new Intl.DateTimeFormat(locale, { dateStyle: 'full', timeStyle: 'short', timeZone }).format(new Date(date))
}
