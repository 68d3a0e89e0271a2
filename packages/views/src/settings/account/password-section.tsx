/*
 * Keeps the typed passwords in local state, sends them on submit and clears them after a
 * successful save. `hasPassword` switches between two forms: changing a password asks for the
 * current one, setting a first password doesn't. `run` wraps the request, and its `isSaving` makes
 * the inputs read-only meanwhile, so the text can't differ from what was sent.
 */
import { api } from '@quorvel/core/api/client.ts'
import { receiveUser } from '@quorvel/core/auth/receive-user.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId, useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { isPasswordReady, NewPasswordFields, noPassword } from './new-password.tsx'

/**
 * The form for setting or changing the user's password. It doesn't use a mutation, because the mutation cache would
 * keep the passwords.
 */
export function PasswordSection({ hasPassword }: { hasPassword: boolean }) {
  const { t } = useT('settings')
  const id = useId()
  const { isRunning: isSaving, run } = useSingleChange()
  const [current, setCurrent] = useState('')
  const [next, setNext] = useState(noPassword)
  // The current password only has to be non-empty here; whether it is correct is up to the server.
  // Without an existing password it isn't asked for, so it must not block the form.
  const isReady = isPasswordReady(next) && (!hasPassword || current !== '')

  const handlePasswordSave = async (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // The handler checks this itself, so it doesn't depend on the disabled button alone.
    if (!isReady) return
    await run(
      async () => {
        // Spreading `false` adds nothing, so without an existing password the request has no
        // `current_password` key at all, rather than an empty one.
        const saved = await api.updatePassword({
          new_password: next.password,
          ...(hasPassword && { current_password: current }),
        })
        receiveUser(saved, ['has_password'])
        // Reached only after the request has succeeded. After a failure both states keep their
        // text, so the user can correct it and submit again.
        setCurrent('')
        setNext(noPassword)
        toast.success(t(($) => $.account.toast_password_updated))
      },
      t(($) => $.account.toast_password_failed),
    )
  }

  return (
    <SettingsSection title={t(($) => $.account.password_title)} description={t(($) => $.account.password_hint)}>
      <SettingsCard>
        <form onSubmit={(event) => void handlePasswordSave(event)} className="flex max-w-sm flex-col gap-4 p-4">
          {hasPassword && (
            <Field>
              <FieldLabel htmlFor={id}>{t(($) => $.account.current_password_label)}</FieldLabel>
              <Input
                id={id}
                type="password"
                autoComplete="current-password"
                value={current}
                readOnly={isSaving}
                onValueChange={setCurrent}
              />
            </Field>
          )}
          <NewPasswordFields value={next} onChange={setNext} readOnly={isSaving} />
          <Button type="submit" variant="outline" className="self-start" disabled={!isReady} loading={isSaving}>
            {hasPassword ? t(($) => $.account.change_password) : t(($) => $.account.set_password)}
          </Button>
        </form>
      </SettingsCard>
    </SettingsSection>
  )
}
