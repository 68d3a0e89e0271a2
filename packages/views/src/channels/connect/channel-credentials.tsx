/*
 * Connects an existing bot with values that the user types in. A table gives each channel its
 * input fields and its API call, and the form renders and submits the entry that its `channel`
 * prop selects. Submitting trims the values, registers the bot, waits for the refresh of the
 * workspace's installations and then closes the dialog. A failure becomes a text below the fields
 * and leaves the input in place for another try.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { ChannelInstallation } from '@quorvel/core/api/endpoints/channels.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { channelKeys } from '@quorvel/core/channels/channel-keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useId, useState } from 'react'
import { toast } from 'sonner'

/**
 * These are the keys of the table below, so a new member doesn't compile until it has an entry
 * there. The dialog shows this form for any channel that has no scan panel or whose scan isn't
 * used.
 */
export type CredentialsChannel = 'slack' | 'dingtalk' | 'wecom' | 'telegram'

/**
 * One slot for each field of any channel, so that one state shape fits all forms. A form fills
 * only its own slots: Telegram uses `token` and leaves the other six empty.
 */
const noValues = { token: '', appToken: '', clientId: '', clientSecret: '', botId: '', secret: '', botName: '' }
type Values = typeof noValues

interface ChannelCredentialField {
  key: keyof Values
  /** The translation key of the field's label, below the channel's key. */
  label: string
  /**
   * Only turns the input into a password field. It changes nothing about validation or sending.
   */
  isSecret: boolean
  /**
   * An empty value then doesn't block submitting.
   */
  isOptional?: true
}

interface Credentials {
  fields: readonly ChannelCredentialField[]
  /**
   * Receives all slots, already trimmed, and picks those of its channel. A resolved promise
   * doesn't yet mean success, because `submit` also checks the returned installation.
   */
  register: (ws: string, agentId: string, values: Values) => Promise<ChannelInstallation>
}

/**
 * Each `label` is looked up in the channel's own translation section, so 'byo_bot_token_label'
 * under `slack` is read from `$.slack.byo_bot_token_label`.
 */
const credentials: Record<CredentialsChannel, Credentials> = {
  slack: {
    fields: [
      { key: 'token', label: 'byo_bot_token_label', isSecret: true },
      { key: 'appToken', label: 'byo_app_token_label', isSecret: true },
    ],
    register: (ws, agentId, { token, appToken }) =>
      api.registerSlackBYO(ws, agentId, { bot_token: token, app_token: appToken }),
  },
  dingtalk: {
    fields: [
      { key: 'clientId', label: 'byo_appkey_label', isSecret: true },
      { key: 'clientSecret', label: 'byo_appsecret_label', isSecret: true },
    ],
    register: (ws, agentId, { clientId, clientSecret }) =>
      api.registerDingTalkBYO(ws, agentId, { client_id: clientId, client_secret: clientSecret }),
  },
  wecom: {
    fields: [
      { key: 'botId', label: 'byo_bot_id_label', isSecret: false },
      { key: 'secret', label: 'byo_secret_label', isSecret: true },
      { key: 'botName', label: 'byo_bot_name_label', isSecret: false, isOptional: true },
    ],
    // Spreading an empty string adds no properties, so without a name the request has no
    // `bot_name` at all. A name of only spaces has the same result, as it is trimmed before.
    register: (ws, agentId, { botId, secret, botName }) =>
      api.registerWecomBYO(ws, agentId, { bot_id: botId, secret, ...(botName && { bot_name: botName }) }),
  },
  telegram: {
    fields: [{ key: 'token', label: 'bot_token_label', isSecret: true }],
    register: (ws, agentId, { token }) => api.registerTelegramBot(ws, agentId, { bot_token: token }),
  },
}

/** Error codes of WeCom that have their own text. */
const wecomErrors = new Map([
  ['wecom_bot_owned_by_same_workspace', 'byo_conflict_same_workspace'],
  ['wecom_bot_owned_by_archived_agent', 'byo_conflict_archived_agent'],
  ['wecom_bot_owned_by_another_workspace', 'byo_conflict_other_workspace'],
  ['wecom_install_rejected', 'byo_rejected'],
  ['wecom_credentials_rejected', 'byo_credentials_rejected'],
  ['wecom_credentials_unverifiable', 'byo_credentials_unverifiable'],
  ['wecom_install_failed', 'byo_install_failed'],
])

interface ChannelCredentialsProps {
  channel: CredentialsChannel
  workspaceId: string
  agentId: string
  onClose: () => void
}

/**
 * A form that connects an existing bot by its credentials. It doesn't use `useMutation`, because the mutation cache
 * would keep the secrets for several minutes.
 */
export function ChannelCredentials({ channel, workspaceId, agentId, onClose }: ChannelCredentialsProps) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const client = useQueryClient()
  const id = useId()
  const [values, setValues] = useState(noValues)
  const [isSubmitting, setSubmitting] = useState(false)
  useIsBusy(isSubmitting)
  const [error, setError] = useState('')
  const { fields, register } = credentials[channel]
  // Spaces alone count as empty, in line with the trimming in `submit`. WeCom is complete with a
  // bot id and a secret, even if the bot name is missing.
  const isComplete = fields.every(({ key, isOptional }) => isOptional || values[key].trim() !== '')

  // WeCom's own texts come first. Any other failure, including the error that `submit` throws for
  // an inactive installation, goes through the general failure text.
  const textOf = (failure: unknown): string => {
    const known = wecomErrors.get(errorCode(failure) ?? '')
    if (known) return t(($) => $.wecom[known])
    return failureText(
      failure,
      t(($) => $.channels.connect_failed),
    )
  }
  const submit = async () => {
    // Repeats the button's conditions, so that another submit event during a running request
    // doesn't register the bot twice.
    if (isSubmitting || !isComplete) return
    setSubmitting(true)
    setError('')
    try {
      // `Object.fromEntries` loses the names of the keys, hence the cast. It holds because the
      // keys are taken unchanged from `values`.
      const trimmed = Object.fromEntries(Object.entries(values).map(([key, value]) => [key, value.trim()])) as Values
      const installation = await register(workspaceId, agentId, trimmed)
      // An answer without an id, or with a status other than 'active', is handled like a failed
      // request: the dialog stays open and shows the error.
      if (!installation.id || installation.status !== 'active') throw new Error(t(($) => $.channels.connect_failed))
      // Awaited before closing, so that the success message and the closing come after the
      // refresh.
      await refreshAndWait(client, [channelKeys.installations(workspaceId, channel)])
      toast.success(t(($) => $.channels.connect_success))
      onClose()
    } catch (failure) {
      setError(textOf(failure))
    }
    // Reached after success and failure alike, because the catch block doesn't rethrow. Without
    // it, the guard at the top would refuse another try after a failure.
    setSubmitting(false)
  }
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a new page.
        event.preventDefault()
        void submit()
      }}
    >
      <div className="flex flex-col gap-4">
        {fields.map(({ key, label, isSecret, isOptional }) => (
          <Field key={key}>
            <FieldLabel htmlFor={`${id}-${key}`}>{t(($) => $[channel][label])}</FieldLabel>
            <Input
              id={`${id}-${key}`}
              type={isSecret ? 'password' : 'text'}
              autoComplete="off"
              spellCheck={false}
              required={!isOptional}
              value={values[key]}
              onChange={({ target: { value } }) => setValues((held) => ({ ...held, [key]: value }))}
            />
          </Field>
        ))}
        {error && (
          <p role="alert" className="text-pretty wrap-anywhere text-destructive">
            {error}
          </p>
        )}
      </div>
      <DialogFooter>
        <Button variant="outline" disabled={isSubmitting} onClick={onClose}>
          {t(($) => $.lark.install_close)}
        </Button>
        <Button type="submit" loading={isSubmitting} disabled={!isComplete}>
          {isSubmitting ? t(($) => $.integrations.status_loading) : t(($) => $.channels.connect)}
        </Button>
      </DialogFooter>
    </form>
  )
}
