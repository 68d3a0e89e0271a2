/*
 * Guides the user through a Weixin login: QR code, optional verification number, then success or
 * an error with a way to go on. The outer component only counts attempts, and each count mounts a
 * fresh login screen. That screen takes its login, errors and actions from the login hook, which
 * begins a login on mount and cancels an unfinished one on unmount. The number form sends its
 * input through the same hook and learns from a boolean whether it was accepted.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { isWeixinVerificationRequired, weixinConflict } from '@quorvel/core/channels/weixin-login.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useId, useState } from 'react'
import { CodePlate, ScanText, useCloseAfterSuccess } from './scan-parts.tsx'
import { useWeixinLogin } from './use-weixin-login.ts'

/**
 * Maps a login status to the name of its translation. The keys are matched exactly as they arrive,
 * so their spelling must stay as it is.
 */
const statusTexts: Partial<Record<string, string>> = {
  confirmed: 'success',
  scaned: 'scanned',
  scaned_but_redirect: 'scanned',
  expired: 'expired',
  verify_code_blocked: 'blocked',
  binded_redirect: 'already_bound',
  error: 'action_failed',
  cancelled: 'action_failed',
}
/**
 * The verification check comes first, so it wins over the table. A status that is in neither, such
 * as wait, gets scan_hint, while scaned gives scanned.
 */
const statusText = (status: string) =>
  isWeixinVerificationRequired(status) ? 'verify_hint' : (statusTexts[status] ?? 'scan_hint')

interface WeixinChannelAuthorizationProps {
  workspaceId: string
  agentId: string
  onGuide: () => void
  onClose: () => void
}

/** Shows a QR code and connects the agent to the Weixin account that scans it. */
export function WeixinChannelAuthorization(props: WeixinChannelAuthorizationProps) {
  // Used as the React key, so going from 0 to 1 discards the whole login screen with its hook
  // state. This is needed because the hook begins a login only on mount.
  const [attempt, setAttempt] = useState(0)
  return <WeixinLoginScreen key={attempt} {...props} onRestart={() => setAttempt(attempt + 1)} />
}

interface WeixinLoginScreenProps extends WeixinChannelAuthorizationProps {
  /** Starts a new login with a new QR code. */
  onRestart: () => void
}

/**
 * Handles a single login attempt. The retry button polls the same login again, whereas the refresh
 * button replaces the screen and so gets a new login and QR code.
 */
function WeixinLoginScreen({ workspaceId, agentId, onGuide, onClose, onRestart }: WeixinLoginScreenProps) {
  const { t } = useT('settings')
  const failureText = useFailureText()
  const weixin = useWeixinLogin(workspaceId, agentId)
  const { login, status, isPending, isStarting, beginError, pollError, codeError } = weixin
  useCloseAfterSuccess(status === 'confirmed', onClose)
  const restart = () => {
    // The previous login has already ended, so it must not be cancelled on unmount.
    weixin.release()
    // Changes the key and thereby unmounts this screen. The release has to come before it, because
    // the cleanup on unmount cancels whatever login the hook still holds.
    onRestart()
  }

  // Only one error is shown. A failed begin comes first, since without a login id there is nothing
  // to poll and no number to send.
  const error = beginError ?? pollError ?? codeError
  const conflict = weixinConflict(error)
  // A conflict gets its own text, with the agent's name if the server sent one. Without any error
  // the value is false, and no alert is rendered.
  const errorText = conflict
    ? conflict.agent_name
      ? t(($) => $.weixin.already_connected, { agent: conflict.agent_name })
      : t(($) => $.weixin.connected_elsewhere)
    : error !== undefined &&
      failureText(
        error,
        t(($) => $.weixin.action_failed),
      )
  const needsCode = !isStarting && isWeixinVerificationRequired(status)
  return (
    <>
      <div className="flex min-h-56 flex-col justify-center gap-3">
        {!conflict &&
          (isStarting ? (
            <div className="mx-auto grid size-52 place-items-center rounded-card bg-muted text-muted-foreground">
              {t(($) => $.weixin.loading)}
            </div>
          ) : (
            isPending &&
            login?.qr_code_url && (
              <CodePlate
                value={login.qr_code_url}
                size={176}
                title={t(($) => $.weixin.qr_label)}
                faded={status !== 'wait'}
              />
            )
          ))}
        {login && !isStarting && !conflict && (
          <ScanText role="status">
            {t(($) => $.weixin[statusText(status)])}
            {status === 'wait' && <span className="mt-1 block text-caption">{t(($) => $.weixin.privacy_hint)}</span>}
          </ScanText>
        )}
        {needsCode && <CodeForm isSending={weixin.isSending} onSubmit={weixin.submitCode} />}
        {errorText && (
          <p role="alert" className="text-center text-pretty wrap-anywhere text-destructive">
            {errorText}
          </p>
        )}
      </div>
      <DialogFooter>
        <Button variant="ghost" className="sm:mr-auto sm:-ml-3" onClick={onGuide}>
          {t(($) => $.channels.setup_guide)}
        </Button>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.weixin.close)}
        </Button>
        {pollError !== undefined && isPending && <Button onClick={weixin.poll}>{t(($) => $.weixin.retry)}</Button>}
        {!isStarting && status !== 'confirmed' && (!isPending || beginError !== undefined) && (
          <Button onClick={restart}>{t(($) => $.weixin.refresh)}</Button>
        )}
      </DialogFooter>
    </>
  )
}

interface CodeFormProps {
  isSending: boolean
  /** Sends the number. Resolves to false if the server has rejected it. */
  onSubmit: (code: string) => Promise<boolean>
}

/** Asks for the verification number that the Weixin app shows. */
function CodeForm({ isSending, onSubmit }: CodeFormProps) {
  const { t } = useT('settings')
  const id = useId()
  const [code, setCode] = useState('')
  // Accepts 1 to 12 digits and nothing else: 1234 passes, but an empty field or 12 34 with a space
  // doesn't.
  const isComplete = /^\d{1,12}$/.test(code)
  const submit = async (field: HTMLInputElement | null) => {
    // Stops a second request while the first is still running.
    if (!isComplete || isSending) return
    // The promise resolves to false on failure instead of rejecting, so no catch is needed. An
    // accepted number is cleared, so that the field is empty if the form stays open.
    if (await onSubmit(code)) setCode('')
    // The next number replaces the refused one.
    else field?.select()
  }
  return (
    <form
      className="mx-auto flex w-64 items-end gap-2"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and reload the page.
        event.preventDefault()
        // The field is looked up before the first await, because React clears currentTarget once
        // the handler has returned. The input's ref is already taken by focusOnMount.
        void submit(event.currentTarget.querySelector('input'))
      }}
    >
      <Field>
        <FieldLabel htmlFor={id}>{t(($) => $.weixin.verify_label)}</FieldLabel>
        <Input
          ref={focusOnMount}
          id={id}
          value={code}
          inputMode="numeric"
          autoComplete="one-time-code"
          maxLength={12}
          readOnly={isSending}
          onChange={({ target: { value } }) => setCode(value)}
        />
      </Field>
      <Button type="submit" loading={isSending} disabled={!isComplete}>
        {t(($) => $.weixin.verify)}
      </Button>
    </form>
  )
}
