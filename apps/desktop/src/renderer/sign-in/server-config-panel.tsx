/*
 * Shows the server in use and, when opened, a form to save another address or return to the
 * default. Both actions run through one function, which makes the new configuration, waits for the
 * parent to connect to it and then closes the form or shows a fault. The form's state is local,
 * but the notice of a successful change lives in the sign-in draft store, since the parent may
 * remount this panel when the server changes.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import type { RuntimeConfig } from '@quorvel/core/desktop/bridge.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { SignInError } from '@quorvel/views/auth/sign-in-message.tsx'
import { useEffect, useRef, useState } from 'react'
import {
  getDefaultDesktopServerUrl,
  resetDesktopServerConfig,
  saveDesktopServerConfig,
  UnusableAddressError,
} from './server-address.ts'

/**
 * If onServerConfigChange rejects, the panel stays open with the typed address and shows the fault
 * "not_saved".
 */
export interface ServerAddressProps {
  runtimeConfig: RuntimeConfig
  /** Resolves when the page is connected to the new server. */
  onServerConfigChange: (config: RuntimeConfig) => Promise<void>
}

/**
 * The values are also the keys of the messages under server.faults, so a new one needs a text
 * there.
 */
type Fault = 'unusable_address' | 'not_saved'

/** Shows the current server and lets the user choose another one. */
export function DesktopServerConfigPanel({ runtimeConfig: { apiUrl }, onServerConfigChange }: ServerAddressProps) {
  const { t } = useT('auth')
  const [isOpen, setOpen] = useState(false)
  // The initial value counts only on the first render. Later changes of apiUrl reach the field
  // through toggle and apply.
  const [draft, setDraft] = useState(apiUrl)
  const [isSaving, setSaving] = useState(false)
  const [fault, setFault] = useState<Fault>()
  const hasChangedServer = useSignInDraft((state) => state.hasChangedServer)
  // A user whose session has expired may still have drafts on this server.
  const hasDrafts = useAuthStore(({ status, expired }) => status !== 'unauthenticated' || expired)

  // In a low window, the buttons below the field would otherwise be out of view.
  const section = useRef<HTMLElement>(null)
  // Runs after the form has been rendered, so its height is included. With "nearest", a section
  // that is already in view doesn't move.
  useEffect(() => {
    if (isOpen) section.current?.scrollIntoView({ block: 'nearest' })
  }, [isOpen])

  const clearMessages = () => {
    setFault(undefined)
    useSignInDraft.setState({ hasChangedServer: false })
  }
  // Closing discards what was typed: after "nowhere" and Close, the next opening shows the current
  // address again.
  const toggle = () => {
    setDraft(apiUrl)
    clearMessages()
    setOpen(!isOpen)
  }
  // Takes a function, not a finished configuration, so that an error while parsing or storing the
  // address is caught here too and shown as a fault.
  const apply = async (nextConfig: () => RuntimeConfig) => {
    setSaving(true)
    clearMessages()
    try {
      const next = nextConfig()
      await onServerConfigChange(next)
      // Takes the address as it was stored, which can differ from the typed one, for example by a
      // final slash.
      setDraft(next.apiUrl)
      setOpen(false)
      // Go back to the email step, because a code from the old server is no longer valid. Uses the store, since this
      // component may already be unmounted.
      useSignInDraft.setState({ hasChangedServer: true, step: 'email' })
    } catch (error) {
      // Only an unreadable address marks the field as invalid. A failure to store it or to connect
      // isn't the fault of the text.
      setFault(error instanceof UnusableAddressError ? 'unusable_address' : 'not_saved')
    } finally {
      setSaving(false)
    }
  }
  return (
    <section ref={section} className="scroll-mb-5" aria-label={t(($) => $.server.current)}>
      {isOpen && (
        <form
          noValidate
          className="mb-4"
          onSubmit={(event) => {
            event.preventDefault()
            // The form has noValidate, so text such as "nowhere" gets past the browser's own check
            // and receives this panel's message. The trimmed text serves only for the blank check;
            // the draft is passed on as typed.
            if (draft.trim()) void apply(() => saveDesktopServerConfig(draft))
          }}
        >
          <Label htmlFor="desktop-server-url">{t(($) => $.server.address)}</Label>
          <Input
            id="desktop-server-url"
            type="url"
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has just opened this form
            autoFocus
            spellCheck={false}
            className="mt-1.5 font-mono text-caption"
            placeholder={getDefaultDesktopServerUrl()}
            aria-invalid={fault === 'unusable_address' || undefined}
            aria-describedby={fault && 'server-error'}
            disabled={isSaving}
            value={draft}
            onValueChange={setDraft}
          />
          {hasDrafts && <p className="mt-2 text-caption text-muted-foreground">{t(($) => $.server.loses_drafts)}</p>}
          <div className="mt-2 grid grid-cols-2 gap-2">
            <Button type="submit" variant="secondary" disabled={!draft.trim()} loading={isSaving}>
              {isSaving ? t(($) => $.server.saving) : t(($) => $.server.save)}
            </Button>
            <Button variant="outline" disabled={isSaving} onClick={() => void apply(resetDesktopServerConfig)}>
              {t(($) => $.server.restore_default)}
            </Button>
          </div>
        </form>
      )}
      <div className="flex items-center justify-center gap-2 text-caption">
        <span className="flex-none text-faint-foreground">{t(($) => $.server.current)}</span>
        <span className="truncate font-mono select-text" title={apiUrl}>
          {apiUrl.replace(/^https:\/\//, '')}
        </span>
        <Button variant="ghost" size="xs" aria-expanded={isOpen} disabled={isSaving} onClick={toggle}>
          {isOpen ? t(($) => $.server.close) : t(($) => $.server.change)}
        </Button>
      </div>
      {fault && <SignInError id="server-error">{t(($) => $.server.faults[fault])}</SignInError>}
      <p role="status" className="text-center text-label font-normal text-muted-foreground not-empty:mt-2">
        {hasChangedServer && t(($) => $.server.changed)}
      </p>
    </section>
  )
}
