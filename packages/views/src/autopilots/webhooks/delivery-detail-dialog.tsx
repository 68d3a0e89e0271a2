/*
 * Shows one webhook delivery in a dialog and lets the user replay it. The entry from the list
 * fills the badges and facts at first, and the separately loaded delivery replaces it when it
 * arrives. Body, headers and response come only from the loaded one. The replay button and the
 * text beside it depend on the same check, so a blocked replay comes with its reason. A successful
 * replay closes the dialog.
 */
import type { AutopilotDelivery } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useReplayAutopilotDelivery } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { autopilotDeliveryOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import { Badge, type BadgeProps } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { RotateCw, Webhook } from 'lucide-react'
import { useId } from 'react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { CopyableText } from './copyable-text.tsx'
import { DeliveryStatus, EventName } from './delivery-marks.tsx'
import { canReplay, formatConditionValue, replayObstacle, useDeliveryIgnoreReason } from './delivery-text.ts'

interface DeliveryDetailDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  autopilotId: string
  /** The delivery from the list, which is shown until the complete one has loaded. */
  delivery: AutopilotDelivery
}

export function DeliveryDetailDialog({ open, onOpenChange, autopilotId, delivery: listed }: DeliveryDetailDialogProps) {
  const { t } = useT('autopilots')
  const { data: read, isPending } = useQuery(autopilotDeliveryOptions(useWorkspaceId(), autopilotId, listed.id, open))
  // An invalid response has no status and is ignored.
  const detail = read?.status ? read : undefined
  // Prefers the loaded delivery, whose status can be newer than the one in the list. The badges,
  // the facts and the replay check below all use this one object, so they can't contradict each
  // other.
  const delivery = detail ?? listed
  // This is a translation key, or undefined if replaying is possible. The invalid signature is
  // checked first, so a delivery that is also rejected shows the signature text.
  const obstacle = replayObstacle(delivery)
  // The error box is left out for ignored deliveries, because `error` can hold the ignore reason
  // there, which `DeliveryIgnoreDetails` already shows. `DetailSections` gets `detail` and not
  // `delivery`, so that it can tell a loaded delivery from the list entry.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-2xl">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Webhook size={20} aria-hidden className="text-muted-foreground" />
            {t(($) => $.deliveries.detail.title)}
          </DialogTitle>
        </DialogHeader>
        <div className="flex min-w-0 flex-wrap items-center gap-2">
          <DeliveryStatus status={delivery.status} />
          <Badge variant="outline">{delivery.provider || '—'}</Badge>
          <EventName event={delivery.event} />
          <SignatureBadge status={delivery.signature_status} />
        </div>
        <DeliveryFacts delivery={delivery} />
        <DeliveryIgnoreDetails delivery={delivery} />
        {delivery.error && delivery.status !== 'ignored' && (
          <div className="rounded-card border border-destructive/30 bg-destructive-wash px-3 py-2 text-caption">
            <p className="font-medium text-destructive">{t(($) => $.deliveries.detail.error_label)}</p>
            <p className="font-mono break-all">{delivery.error}</p>
          </div>
        )}
        <DetailSections detail={detail} isLoading={isPending} />
        <DialogFooter className="items-center">
          {obstacle && (
            <p className="mr-auto text-caption text-muted-foreground">{t(($) => $.deliveries.replay[obstacle])}</p>
          )}
          <ReplayButton autopilotId={autopilotId} delivery={delivery} onSuccess={() => onOpenChange(false)} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * A status that isn't listed here gets the outline variant.
 */
const signatureVariants = new Map<string, BadgeProps['variant']>([
  ['valid', 'default'],
  ['invalid', 'destructive'],
  ['missing', 'secondary'],
])

function SignatureBadge({ status }: { status: string }) {
  const { t } = useT('autopilots')
  // An empty status shows no badge, while an unknown one is shown untranslated through
  // `defaultValue`.
  if (!status) return null
  return (
    <Badge variant={signatureVariants.get(status) ?? 'outline'}>
      {t(($) => $.deliveries.signature[status], { defaultValue: status })}
    </Badge>
  )
}

function DeliveryFacts({ delivery }: { delivery: AutopilotDelivery }) {
  const { t } = useT('autopilots')
  const locale = useLocale()
  // A dash replaces an empty result of the formatter.
  const time = (value: string) => formatInTimeZone(value, null, locale) || '—'
  const { response_status, dedupe_key, dedupe_source, content_type, replayed_from_delivery_id: original } = delivery
  // The time of availability matters only while the delivery is queued, so other states omit it.
  // `??` replaces just a null or undefined response status, whereas `||` also turns empty dedupe
  // texts into a dash.
  return (
    <dl className="grid gap-x-6 gap-y-1.5 sm:grid-cols-2">
      <MetaRow label={t(($) => $.deliveries.detail.received_at)} value={time(delivery.received_at)} />
      <MetaRow label={t(($) => $.deliveries.detail.last_attempt_at)} value={time(delivery.last_attempt_at)} />
      <MetaRow label={t(($) => $.deliveries.detail.attempt_count)} value={String(delivery.attempt_count)} />
      <MetaRow label={t(($) => $.deliveries.detail.dispatch_attempts)} value={String(delivery.dispatch_attempts)} />
      {delivery.status === 'queued' && (
        <MetaRow label={t(($) => $.deliveries.detail.available_at)} value={time(delivery.available_at)} />
      )}
      <MetaRow label={t(($) => $.deliveries.detail.response_status)} value={String(response_status ?? '—')} />
      <MetaRow label={t(($) => $.deliveries.detail.dedupe_key)} value={dedupe_key || '—'} mono />
      <MetaRow label={t(($) => $.deliveries.detail.dedupe_source)} value={dedupe_source || '—'} />
      {content_type && <MetaRow label={t(($) => $.deliveries.detail.content_type)} value={content_type} mono />}
      {original && <MetaRow label={t(($) => $.deliveries.detail.replayed_from)} value={original} mono />}
    </dl>
  )
}

interface MetaRowProps {
  label: string
  value: string
  mono?: boolean
}

/**
 * Values are cut to one line, and the tooltip holds the full text, which matters for long keys and
 * ids.
 */
const MetaRow = ({ label, value, mono = false }: MetaRowProps) => (
  <div className="flex min-w-0 items-baseline gap-3 text-caption">
    <dt className="w-32 flex-none text-muted-foreground">{label}</dt>
    <dd className={cn('min-w-0 flex-1 tabular-nums', mono && 'font-mono')}>
      <TruncatedTooltip content={value} focusable>
        <div className="truncate">{value}</div>
      </TruncatedTooltip>
    </dd>
  </div>
)

function DeliveryIgnoreDetails({ delivery }: { delivery: AutopilotDelivery }) {
  const { t } = useT('autopilots')
  const titleId = useId()
  const reason = useDeliveryIgnoreReason(delivery)
  // There is a reason only for ignored deliveries, so this check hides the whole section for the
  // others.
  if (!reason) return null
  // Present only if a payload condition caused the result. For other reasons, such as a paused
  // autopilot, the section consists of the title and the reason.
  const failure = delivery.payload_condition_failure
  const condition = failure?.condition
  // The condition reads as path, operator and expected value. For `in` with the values opened and
  // a,b the last part is: opened, "a,b". The quotes keep the comma from looking like a separator.
  // `exists` has no expected value to show. A missing field gets a translated text, and an empty
  // list of actual values appears as [], so the two cases stay distinct.
  return (
    <section
      aria-labelledby={titleId}
      className="flex flex-col gap-1.5 rounded-card border border-surface-border px-3 py-2 text-caption"
    >
      <h3 id={titleId} className="font-medium">
        {t(($) => $.deliveries.ignore.title)}
      </h3>
      <p>{reason}</p>
      {failure && condition && (
        <>
          <p className="wrap-anywhere">
            <span className="font-mono">{condition.path}</span>{' '}
            {t(($) => $.dialog.event_filter_condition_ops[condition.op], { defaultValue: condition.op })}{' '}
            {condition.op !== 'exists' && <span className="font-mono">{formatConditionValue(condition)}</span>}
            {condition.ignore_case && ` (${t(($) => $.dialog.event_filter_condition_ignore_case)})`}
          </p>
          <dl>
            <MetaRow
              label={t(($) => $.deliveries.ignore.actual_value)}
              value={
                failure.missing
                  ? t(($) => $.deliveries.ignore.missing)
                  : failure.actual_values.length === 0
                    ? '[]'
                    : failure.actual_values.join(', ')
              }
              mono={!failure.missing}
            />
          </dl>
          {failure.truncated && <p className="text-muted-foreground">{t(($) => $.deliveries.ignore.truncated)}</p>}
        </>
      )}
    </section>
  )
}

function DetailSections({ detail, isLoading }: { detail: AutopilotDelivery | undefined; isLoading: boolean }) {
  const { t } = useT('autopilots')
  // Without a loaded delivery there are two cases: placeholders while the query is pending, and
  // nothing once it has failed or returned an invalid response. React renders the `false` of the
  // second case as nothing.
  if (!detail)
    return (
      isLoading && (
        <div aria-busy className="flex flex-col gap-4">
          <Skeleton className="h-24 w-full" />
          <Skeleton className="h-24 w-full" />
        </div>
      )
    )
  // The default lets `Object.keys` below work when the response has no headers field.
  const { raw_body, selected_headers = {}, response_body } = detail
  // Empty parts are skipped, so no box appears with nothing to copy. The headers are an object and
  // are formatted as indented JSON first.
  return (
    <>
      {raw_body && <CopyableText label={t(($) => $.deliveries.detail.raw_body)} value={raw_body} />}
      {Object.keys(selected_headers).length > 0 && (
        <CopyableText
          label={t(($) => $.deliveries.detail.selected_headers)}
          value={JSON.stringify(selected_headers, null, 2)}
        />
      )}
      {response_body && <CopyableText label={t(($) => $.deliveries.detail.response_body)} value={response_body} />}
    </>
  )
}

interface ReplayButtonProps {
  autopilotId: string
  delivery: AutopilotDelivery
  /**
   * Called after the success toast; the dialog uses it to close itself.
   */
  onSuccess: () => void
}

function ReplayButton({ autopilotId, delivery, onSuccess }: ReplayButtonProps) {
  const { t } = useT('autopilots')
  const report = useReportedChange()
  const { mutateAsync: replay, isPending } = useReplayAutopilotDelivery()
  const press = async () => {
    // The failure text goes to `report`, so this function handles only success. Unless the result
    // is truthy, there is no success toast and the dialog stays open.
    const isDone = await report(
      () => replay({ autopilotId, deliveryId: delivery.id }),
      t(($) => $.deliveries.replay.toast_failed),
    )
    if (isDone) {
      toast.success(t(($) => $.deliveries.replay.toast_success))
      onSuccess()
    }
  }
  // Disabled while a replay is running, which prevents a second click from starting another one,
  // and for deliveries that `replayObstacle` excludes. The icon is removed while pending, when
  // `loading` is set.
  return (
    <Button
      variant="outline"
      size="sm"
      loading={isPending}
      disabled={isPending || !canReplay(delivery)}
      onClick={() => void press()}
    >
      {!isPending && <RotateCw />}
      {isPending ? t(($) => $.deliveries.replay.in_progress) : t(($) => $.deliveries.replay.action)}
    </Button>
  )
}
