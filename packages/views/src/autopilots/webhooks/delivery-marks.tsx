/*
 * Renders the status and the event name of a delivery, for use in both the list and the detail
 * dialog.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { AutopilotStatusIcon, visualForStatus } from '../autopilot-display.tsx'

export function DeliveryStatus({ status, className }: { status: string; className?: string }) {
  const { t } = useT('autopilots')
  const visual = visualForStatus(status)
  // A status without a translation appears as its raw value, so the label isn't blank.
  return (
    <span className={cn('flex min-w-0 items-center gap-2', className)}>
      <AutopilotStatusIcon visual={visual} />
      <span className={cn('truncate', visual.className)}>
        {t(($) => $.deliveries.status[status], { defaultValue: status })}
      </span>
    </span>
  )
}

export function EventName({ event }: { event: string }) {
  const { t } = useT('autopilots')
  // An empty event name gets a muted, translated text instead of the monospaced name.
  return (
    <span className={cn('block truncate', event ? 'font-mono' : 'text-muted-foreground')}>
      {event || t(($) => $.webhook_payload.unknown_event)}
    </span>
  )
}
