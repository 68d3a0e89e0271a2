import type { VCSWebhook } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useConnectVCS } from '@quorvel/core/source-control/code-hosts.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { useId, useState } from 'react'
import { DialogForm } from '../modals/dialog-form.tsx'
import { useSingleChange } from '../platform/use-single-change.ts'
import { CODE_HOST_PROVIDERS } from './code-host-providers.ts'

interface ConnectHostDialogProps {
  ws: string
  open: boolean
  onOpenChange: (open: boolean) => void
  onConnected: (webhook: VCSWebhook) => void
}

/** Connects a self-hosted code host. Cancel keeps the typed values for the next opening. Escape discards them. */
export function ConnectHostDialog({ ws, open, onOpenChange, onConnected }: ConnectHostDialogProps) {
  const { t } = useT('settings')
  const { isRunning: isConnecting, run } = useSingleChange()
  const connectHost = useConnectVCS(ws)
  const id = useId()
  const [provider, setProvider] = useState<string>(CODE_HOST_PROVIDERS[0].value)
  const [url, setUrl] = useState('')
  const [token, setToken] = useState('')
  const request = { provider, instance_url: url.trim(), access_token: token.trim() }
  const isComplete = request.instance_url !== '' && request.access_token !== ''

  const clear = () => {
    setUrl('')
    setToken('')
  }
  const connect = () =>
    run(
      async () => {
        const webhook = await connectHost(request)
        clear()
        onOpenChange(false)
        onConnected(webhook)
      },
      t(($) => $.vcs.toast_connect_failed),
    )
  return (
    <Dialog
      open={open}
      isChanged={url !== '' || token !== ''}
      onOpenChange={(next) => {
        if (!next) clear()
        onOpenChange(next)
      }}
    >
      <DialogContent>
        <DialogForm
          title={t(($) => $.vcs.connect_title)}
          description={t(($) => $.vcs.page_description)}
          cancelLabel={t(($) => $.vcs.disconnect_confirm_cancel)}
          submitLabel={isConnecting ? t(($) => $.vcs.connecting) : t(($) => $.vcs.connect)}
          isBusy={isConnecting}
          disabled={!isComplete}
          onCancel={() => onOpenChange(false)}
          onSubmit={() => void connect()}
        >
          <Field>
            <FieldLabel htmlFor={`${id}-provider`}>{t(($) => $.vcs.form_provider_label)}</FieldLabel>
            <Select
              items={CODE_HOST_PROVIDERS}
              value={provider}
              disabled={isConnecting}
              onValueChange={(next) => next && setProvider(next)}
            >
              <SelectTrigger id={`${id}-provider`} className="w-full">
                <SelectValue />
              </SelectTrigger>
              <SelectContent />
            </Select>
          </Field>
          <Field>
            <FieldLabel htmlFor={`${id}-url`}>{t(($) => $.vcs.form_instance_url_label)}</FieldLabel>
            <Input
              id={`${id}-url`}
              value={url}
              placeholder="https://forgejo.example.com"
              autoComplete="off"
              spellCheck={false}
              onValueChange={setUrl}
            />
          </Field>
          <Field>
            <FieldLabel htmlFor={`${id}-token`}>{t(($) => $.vcs.form_token_label)}</FieldLabel>
            <Input
              id={`${id}-token`}
              type="password"
              value={token}
              placeholder={t(($) => $.vcs.form_token_placeholder)}
              autoComplete="off"
              onValueChange={setToken}
            />
            <FieldDescription>{t(($) => $.vcs.form_token_hint)}</FieldDescription>
          </Field>
        </DialogForm>
      </DialogContent>
    </Dialog>
  )
}
