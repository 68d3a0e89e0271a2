import type { AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { KeyRound, Webhook } from 'lucide-react'
import { WebhookUrlField } from '../webhooks/webhook-url-field.tsx'
import { webhookUrlHere } from '../webhooks/webhook-url.ts'

interface WebhookCreatedPanelProps {
  trigger: AutopilotTrigger
  onClose: () => void
}

/** Replaces the form after an autopilot with a webhook was created, and shows the webhook's URL. */
export function WebhookCreatedPanel({ trigger, onClose }: WebhookCreatedPanelProps) {
  const { t } = useT('autopilots')
  return (
    <>
      <DialogHeader>
        <DialogTitle className="flex items-center gap-2">
          <Webhook size={20} aria-hidden className="text-muted-foreground" />
          {t(($) => $.dialog.webhook_created_title)}
        </DialogTitle>
        <DialogDescription>{t(($) => $.dialog.webhook_created_description)}</DialogDescription>
      </DialogHeader>
      <div className="flex flex-col gap-1.5">
        <span className="text-label">{t(($) => $.trigger_row.webhook_url_label)}</span>
        <WebhookUrlField size="md" url={webhookUrlHere(trigger) ?? ''} />
      </div>
      <Notice tone="warning" icon={<KeyRound />}>
        {t(($) => $.dialog.webhook_created_warning)}
      </Notice>
      <DialogFooter>
        <Button onClick={onClose}>{t(($) => $.dialog.webhook_created_done)}</Button>
      </DialogFooter>
    </>
  )
}
