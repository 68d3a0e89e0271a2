import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState } from 'react'
import { EditWebhookTriggerDialog } from '../webhooks/edit-webhook-trigger-dialog.tsx'
import { WebhookEventFilterSummary } from '../webhooks/event-filter-summary.tsx'
import { FormSection } from './form-sections.tsx'

interface WebhookSectionProps {
  /** The autopilot's id. Undefined while a new autopilot is being created. */
  autopilotId?: string
  trigger?: AutopilotTrigger
  triggerCount: number
}

/** The autopilot form's section for its webhook. It opens a separate dialog to edit which events start a run. */
export function WebhookSection({ autopilotId, trigger, triggerCount }: WebhookSectionProps) {
  const { t } = useT('autopilots')
  const [isEditing, setEditing] = useState(false)
  return (
    <FormSection
      label={t(($) => $.dialog.section_webhook)}
      hint={autopilotId ? t(($) => $.dialog.webhook_help_edit) : t(($) => $.dialog.webhook_help_create)}
    >
      {triggerCount > 1 && (
        <p className="rounded-card border border-dashed border-input px-3.5 py-3 text-caption text-muted-foreground">
          {t(($) => $.dialog.webhook_multiple_notice)}
        </p>
      )}
      {triggerCount === 1 && autopilotId && trigger && (
        <>
          <div className="flex items-center justify-between gap-2 text-label">
            {t(($) => $.dialog.event_filter_label)}
            <Button variant="outline" size="sm" onClick={() => setEditing(true)}>
              {t(($) => $.dialog.webhook_edit_filters)}
            </Button>
          </div>
          <WebhookEventFilterSummary filters={trigger.event_filters} />
          <p className="text-caption text-muted-foreground">{t(($) => $.dialog.webhook_filters_saved_separately)}</p>
          <EditWebhookTriggerDialog
            open={isEditing}
            onOpenChange={setEditing}
            autopilotId={autopilotId}
            trigger={trigger}
          />
        </>
      )}
    </FormSection>
  )
}
