import type { AutopilotTrigger, WebhookEventFilter } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMemo, useState } from 'react'
import { TriggerFormDialog, useTriggerForm } from '../trigger-form.tsx'
import { draftsFromEventFilters, resolveEventFilterDrafts, serializeEventFilters } from './event-filter-drafts.ts'
import { WebhookEventFilterSection } from './event-filter-section.tsx'

interface EditWebhookTriggerDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  autopilotId: string
  trigger: AutopilotTrigger
}

export const EditWebhookTriggerDialog = ({ open, ...props }: EditWebhookTriggerDialogProps) =>
  open && <EditWebhookTriggerDialogBody {...props} />

/** The filters as the editor parses them. */
const parsed = (filters: readonly WebhookEventFilter[]) =>
  resolveEventFilterDrafts(draftsFromEventFilters(filters)).filters

/** A separate component that is mounted on each opening, so that its state starts with the saved values. */
function EditWebhookTriggerDialogBody({
  onOpenChange,
  autopilotId,
  trigger,
}: Omit<EditWebhookTriggerDialogProps, 'open'>) {
  const { t } = useT('autopilots')
  const [drafts, setDrafts] = useState(() => draftsFromEventFilters(trigger.event_filters))
  // Compares the filters after the editor has parsed them. Otherwise a value that the editor can't represent would count as a
  // change, and be damaged by saving.
  const [opened] = useState(() => parsed(trigger.event_filters))
  const [showErrors, setShowErrors] = useState(false)
  const { filters, valid } = useMemo(() => resolveEventFilterDrafts(drafts), [drafts])
  const isChanged = !valid || serializeEventFilters(filters) !== serializeEventFilters(opened)
  const form = useTriggerForm({
    autopilotId,
    trigger,
    readChange: () => {
      if (!valid) setShowErrors(true)
      return Promise.resolve(valid ? { ...(isChanged && { event_filters: filters }) } : null)
    },
    savedText: t(($) => $.edit_webhook_dialog.toast_updated),
    failedText: t(($) => $.edit_webhook_dialog.toast_update_failed),
    onClose: () => onOpenChange(false),
  })
  return (
    <TriggerFormDialog
      title={t(($) => $.edit_webhook_dialog.title)}
      labelPlaceholder={t(($) => $.edit_webhook_dialog.label_placeholder)}
      form={form}
      canSave={isChanged || form.hasOwnChange}
      onOpenChange={onOpenChange}
    >
      <WebhookEventFilterSection drafts={drafts} onChange={setDrafts} showErrors={showErrors} />
    </TriggerFormDialog>
  )
}
