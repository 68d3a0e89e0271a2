/*
 * Shows one trigger of an autopilot with its schedule or webhook URL, and the controls to change
 * it. The row first derives its texts from the trigger, then places a single element with the
 * actions either next to the URL or, if there is none, at the end of the first line. The actions
 * don't change anything themselves: each opens a dialog, and one state value decides which dialog
 * is open, so there can't be two at once. Rotating and deleting send their requests from the
 * confirmation, and editing is left to a dialog for the trigger's kind.
 */
import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import {
  useDeleteAutopilotTrigger,
  useRotateAutopilotTriggerWebhookToken,
} from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useDescribeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import { cronFields, parseCron } from '@quorvel/core/schedules/schedule-config.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Clock, Pencil, RotateCw, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { TRIGGER_ICONS, useAutopilotWords } from '../autopilot-display.tsx'
import { EditScheduleTriggerDialog } from '../schedule-editor/edit-schedule-trigger-dialog.tsx'
import { EditWebhookTriggerDialog } from '../webhooks/edit-webhook-trigger-dialog.tsx'
import { WebhookEventFilterSummary } from '../webhooks/event-filter-summary.tsx'
import { WebhookUrlField } from '../webhooks/webhook-url-field.tsx'
import { webhookUrlHere } from '../webhooks/webhook-url.ts'

interface TriggerRowProps {
  trigger: AutopilotTrigger
  /**
   * Not read from the trigger; the mutations and the edit dialogs need it together with the
   * trigger.
   */
  autopilotId: string
  /**
   * Without it the row has no actions, but the webhook URL and the event filters are still shown.
   */
  canWrite: boolean
  /** Whether the autopilot is active and its assignee isn't archived. Otherwise its triggers have no effect. */
  autopilotActive: boolean
}

/** A row with a trigger of an autopilot and its controls. */
export function TriggerRow({ trigger, autopilotId, canWrite, autopilotActive }: TriggerRowProps) {
  const { t } = useT('autopilots')
  const locale = useLocale()
  const words = useAutopilotWords()
  const describe = useDescribeSchedule()
  const { kind, label, enabled, cron_expression, timezone, next_run_at } = trigger
  // A kind without an icon of its own gets the clock.
  const Icon = TRIGGER_ICONS[kind] ?? Clock
  // A webhook that has no URL keeps its actions in the first line and doesn't offer to rotate.
  const url = kind === 'webhook' ? webhookUrlHere(trigger) : undefined
  // UTC is only assumed for parsing. If the trigger has no time zone, the text below doesn't
  // mention one.
  const schedule = cron_expression ? parseCron(cron_expression, timezone || 'UTC') : undefined
  const description = schedule && describe(schedule)
  // Prefers the description and falls back to the raw expression. If "0 9 * * 1" in Europe/Berlin
  // is described as "Mondays at 9:00", the text is "Mondays at 9:00 · Europe/Berlin"; without a
  // description it is "0 9 * * 1 · Europe/Berlin". `filter` drops a missing time zone along with
  // its separator. The cron fields get a line of their own only if there is a description, as the
  // first line already has the expression otherwise.
  const scheduleText = cron_expression && [description || cron_expression, timezone].filter(Boolean).join(' · ')
  const actions = canWrite && <TriggerActions trigger={trigger} autopilotId={autopilotId} hasUrl={Boolean(url)} />
  // The next run is only announced if the trigger is enabled and the autopilot can act on it, even
  // if `next_run_at` is set. It is given in the trigger's time zone, and only on wide screens.
  return (
    <div className="flex min-w-0 flex-col gap-1 py-2 pr-2 pl-3 text-label font-normal">
      <div className="flex min-h-7 min-w-0 items-center gap-2">
        <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
        <span className="flex-none font-medium">{words.triggerKind(kind)}</span>
        {label && (
          <TruncatedTooltip content={label}>
            <span className="max-w-2/5 flex-none truncate">({label})</span>
          </TruncatedTooltip>
        )}
        {!enabled && <Badge variant="secondary">{t(($) => $.trigger_row.disabled_badge)}</Badge>}
        {kind === 'api' && <Badge variant="outline">{t(($) => $.trigger_row.deprecated_badge)}</Badge>}
        {scheduleText && (
          <TruncatedTooltip content={scheduleText}>
            <span className="min-w-0 truncate text-muted-foreground">{scheduleText}</span>
          </TruncatedTooltip>
        )}
        <span className="ml-auto flex flex-none items-center gap-1">
          {next_run_at && enabled && autopilotActive && (
            <span className="hidden text-caption text-muted-foreground tabular-nums lg:inline">
              {t(($) => $.trigger_row.next_label, { date: formatInTimeZone(next_run_at, timezone, locale) })}
            </span>
          )}
          {!url && actions}
        </span>
      </div>
      {schedule && description && (
        <div className="pl-6 font-mono text-caption text-faint-foreground">{cronFields(schedule)}</div>
      )}
      {url && (
        <div className="pl-6">
          <WebhookUrlField url={url} actions={actions} />
        </div>
      )}
      {kind === 'webhook' && (
        <div className="pl-6">
          <WebhookEventFilterSummary filters={trigger.event_filters} />
        </div>
      )}
    </div>
  )
}

type OpenDialog = 'edit' | 'rotate' | 'delete'

interface TriggerActionsProps extends Pick<TriggerRowProps, 'trigger' | 'autopilotId'> {
  /**
   * Whether there is a URL to replace. The button for rotating depends on it, rather than on the
   * trigger's kind.
   */
  hasUrl: boolean
}

function TriggerActions({ trigger, autopilotId, hasUrl }: TriggerActionsProps) {
  const { t } = useT('autopilots')
  const { mutateAsync: deleteTrigger } = useDeleteAutopilotTrigger()
  const { mutateAsync: rotate, isPending: isRotating } = useRotateAutopilotTriggerWebhookToken()
  // Undefined means that no dialog is open.
  const [shown, setShown] = useState<OpenDialog>()
  // Returns the props that control one dialog. While `shown` is 'rotate', `dialog('rotate')` is
  // open and the other two are closed.
  const dialog = (name: OpenDialog) => ({
    open: shown === name,
    // Closing clears the state without comparing names, so it closes whichever dialog is shown.
    onOpenChange: (open: boolean) => setShown(open ? name : undefined),
  })
  // The kind decides what is offered: schedules and webhooks can be edited, while other kinds,
  // such as 'api', can only be deleted unless they have a URL.
  const { id: triggerId, kind } = trigger

  // Worked out for any kind, but only used for schedules and webhooks, so the second label always
  // belongs to a webhook.
  const editLabel = kind === 'schedule' ? t(($) => $.trigger_row.edit_schedule) : t(($) => $.trigger_row.edit_webhook)
  // Goes to whichever edit dialog fits the kind. That dialog is also mounted while it is closed,
  // with `open` set to false.
  const edited = { autopilotId, trigger, ...dialog('edit') }
  return (
    <>
      {hasUrl && (
        <IconButton
          size="icon-xs"
          label={t(($) => $.trigger_row.rotate_url)}
          disabled={isRotating}
          onClick={() => setShown('rotate')}
        >
          {isRotating ? <Spinner /> : <RotateCw />}
        </IconButton>
      )}
      {(kind === 'schedule' || kind === 'webhook') && (
        <IconButton size="icon-xs" label={editLabel} onClick={() => setShown('edit')}>
          <Pencil />
        </IconButton>
      )}
      <IconButton
        size="icon-xs"
        label={t(($) => $.trigger_row.delete_dialog.confirm)}
        onClick={() => setShown('delete')}
      >
        <Trash2 />
      </IconButton>

      {kind === 'schedule' && <EditScheduleTriggerDialog {...edited} />}
      {kind === 'webhook' && <EditWebhookTriggerDialog {...edited} />}
      <Confirm
        {...dialog('rotate')}
        title={t(($) => $.trigger_row.rotate_confirm_title)}
        description={t(($) => $.trigger_row.rotate_confirm_description)}
        cancelLabel={t(($) => $.trigger_row.rotate_confirm_cancel)}
        confirmLabel={t(($) => $.trigger_row.rotate_confirm_action)}
        busyLabel={t(($) => $.trigger_row.rotate_in_progress)}
        destructive
        failure={t(($) => $.trigger_row.toast_rotate_failed)}
        onConfirm={async () => {
          // While this is pending, the button in the row is disabled and shows a spinner. A
          // failure skips the toast below and is passed on to `Confirm`.
          await rotate({ autopilotId, triggerId })
          toast.success(t(($) => $.trigger_row.toast_rotated))
        }}
      />
      <Confirm
        {...dialog('delete')}
        title={t(($) => $.trigger_row.delete_dialog.title)}
        description={t(($) => $.trigger_row.delete_dialog.description)}
        cancelLabel={t(($) => $.trigger_row.delete_dialog.cancel)}
        confirmLabel={t(($) => $.trigger_row.delete_dialog.confirm)}
        busyLabel={t(($) => $.trigger_row.delete_dialog.deleting)}
        destructive
        failure={t(($) => $.trigger_row.toast_delete_failed)}
        onConfirm={async () => {
          // The row doesn't remove itself. It stays until the parent stops rendering it for this
          // trigger.
          await deleteTrigger({ autopilotId, triggerId })
          toast.success(t(($) => $.trigger_row.toast_deleted))
        }}
      />
    </>
  )
}
