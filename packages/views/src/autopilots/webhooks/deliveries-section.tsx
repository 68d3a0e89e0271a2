/*
 * Loads the webhook deliveries of an autopilot and shows them as rows that open a detail dialog.
 * The section chooses between failure, loading, empty and filled states, and each row then keeps
 * its own open state. The row passes its delivery on to the dialog, which therefore has something
 * to show at once. For ignored deliveries, the reason appears below the event name.
 */
import type { AutopilotDelivery } from '@quorvel/core/api/endpoints/autopilots.ts'
import { autopilotDeliveriesOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { RotateCw, Webhook } from 'lucide-react'
import { useState } from 'react'
import { ObjectSection, ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { SectionFailure } from '../detail/section-failure.tsx'
import { DeliveryDetailDialog } from './delivery-detail-dialog.tsx'
import { DeliveryStatus, EventName } from './delivery-marks.tsx'
import { useDeliveryIgnoreReason } from './delivery-text.ts'

interface WebhookDeliveriesSectionProps {
  autopilotId: string
  hasWebhookTrigger: boolean
}

/** Lists the requests that an autopilot's webhooks have received, with their results. */
export function WebhookDeliveriesSection({ autopilotId, hasWebhookTrigger }: WebhookDeliveriesSectionProps) {
  const { t } = useT('autopilots')
  // Must stay above the early return, because React needs the same hooks to run in each render.
  const query = useQuery(autopilotDeliveriesOptions(useWorkspaceId(), autopilotId, hasWebhookTrigger))
  const { data: deliveries } = query
  if (!hasWebhookTrigger) return null
  // The order of the cases matters. The failure is shown only while there is no data, so a list
  // that has loaded stays visible if a later refetch fails. The check for undefined must also come
  // before `length` is read.
  return (
    <ObjectSection title={t(($) => $.deliveries.section_title)} count={deliveries?.length}>
      {deliveries === undefined && query.isError ? (
        <SectionFailure text={t(($) => $.deliveries.load_failed)} onRetry={() => void query.refetch()} />
      ) : deliveries === undefined ? (
        <SkeletonRows />
      ) : deliveries.length === 0 ? (
        <ObjectSectionEmpty icon={Webhook} description={t(($) => $.deliveries.empty)} />
      ) : (
        <ObjectSectionCard>
          {deliveries.map((delivery) => (
            <DeliveryRow key={delivery.id} delivery={delivery} autopilotId={autopilotId} />
          ))}
        </ObjectSectionCard>
      )}
    </ObjectSection>
  )
}

/**
 * Placeholder for the three states' common area while the list has neither data nor an error.
 */
export const SkeletonRows = () => (
  <div aria-busy className="flex flex-col gap-1">
    {[1, 2, 3].map((row) => (
      <Skeleton key={row} className="h-9 w-full" />
    ))}
  </div>
)

function DeliveryRow({ delivery, autopilotId }: { delivery: AutopilotDelivery; autopilotId: string }) {
  const { t } = useT('autopilots')
  const locale = useLocale()
  const [isOpen, setOpen] = useState(false)
  const { status, provider, event, attempt_count, received_at, created_at } = delivery
  // The dialog is a sibling of the button, since clicks inside it would otherwise bubble to the
  // handler that opens it. It is mounted only while open, so closed rows don't run its query hook.
  // The attempts badge appears from the second attempt on, and an empty `received_at` falls back
  // to the creation time.
  return (
    <div>
      <button
        type="button"
        onClick={() => setOpen(true)}
        className="flex min-h-9 w-full min-w-0 items-center gap-3 rounded-[inherit] px-3 py-1.5 text-left text-label font-normal focus-inset hover:bg-surface-hover"
      >
        <DeliveryStatus status={status} className="w-28 flex-none" />
        <span className="w-16 flex-none truncate text-caption text-muted-foreground">{provider || '—'}</span>
        <span className="min-w-0 flex-1">
          <EventName event={event} />
          <DeliveryIgnoreReason delivery={delivery} />
        </span>
        {delivery.replayed_from_delivery_id && (
          <Badge variant="secondary">
            <RotateCw size={12} />
            {t(($) => $.deliveries.row.replay_badge)}
          </Badge>
        )}
        {attempt_count > 1 && (
          <Badge variant="outline">{t(($) => $.deliveries.row.attempts, { count: attempt_count })}</Badge>
        )}
        <span className="flex-none text-caption text-muted-foreground tabular-nums">
          {formatInTimeZone(received_at || created_at, null, locale)}
        </span>
      </button>
      {isOpen && <DeliveryDetailDialog open onOpenChange={setOpen} autopilotId={autopilotId} delivery={delivery} />}
    </div>
  )
}

function DeliveryIgnoreReason({ delivery }: { delivery: AutopilotDelivery }) {
  const reason = useDeliveryIgnoreReason(delivery)
  // The hook returns undefined for deliveries that weren't ignored, so their rows get no second
  // line.
  if (!reason) return null
  // Dropping empty parts avoids a dangling separator: "Filtered" with the path "action" gives
  // "Filtered · action", and without a failed condition just "Filtered".
  const text = [reason, delivery.payload_condition_failure?.condition.path].filter(Boolean).join(' · ')
  return (
    <TruncatedTooltip content={text}>
      <span className="block truncate text-caption text-muted-foreground">{text}</span>
    </TruncatedTooltip>
  )
}
