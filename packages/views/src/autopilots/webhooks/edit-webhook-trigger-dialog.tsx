import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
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

/** Mounted for each opening, so that it starts from the stored values. */
function EditWebhookTriggerDialogBody({
  onOpenChange,
  autopilotId,
  trigger,
}: Omit<EditWebhookTriggerDialogProps, 'open'>) {
  const { t } = useT('autopilots')
  const [drafts, setDrafts] = useState(() => draftsFromEventFilters(trigger.event_filters))
  // As the editor reads them: a value that it can't write out must not count as a change, and be saved damaged.
  const [saved] = useState(() => serializeEventFilters(resolveEventFilterDrafts(drafts).filters))
  const [showErrors, setShowErrors] = useState(false)
  const { filters, valid } = useMemo(() => resolveEventFilterDrafts(drafts), [drafts])
  const isChanged = !valid || serializeEventFilters(filters) !== saved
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
