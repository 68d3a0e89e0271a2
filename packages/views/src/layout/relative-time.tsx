import { subscribeToPresenceTick } from '@quorvel/core/agents/presence-tick.ts'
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
  const locale = useLocale()
  const shown = useSyncExternalStore(subscribeToPresenceTick, () => timeAgo(date))
  return (
    <DeferredTooltip
      content={<WholeTime date={date} locale={locale} />}
      trigger={
        <time dateTime={date} className={className}>
          {shown}
        </time>
      }
    />
  )
}

const WholeTime = ({ date, locale }: { date: string; locale: string }) =>
  Number.isNaN(Date.parse(date))
    ? date
    : new Intl.DateTimeFormat(locale, { dateStyle: 'full', timeStyle: 'short' }).format(new Date(date))
