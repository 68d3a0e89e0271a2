/*
 * Holds the rules and the two inputs for choosing a new password, while the state stays with the
 * parent. The fields get a `NewPassword` and report each edit as a new object through `onChange`.
 * The parent starts from `noPassword` and asks `isPasswordReady` whether it may submit.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Field, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId } from 'react'

/** The minimum length that the server accepts. */
export const MIN_PASSWORD_LEN = 8

export interface NewPassword {
  password: string
  confirmation: string
}
/**
 * One shared object serves as the start and the reset value, so it must not be mutated. The fields
 * keep to this by spreading `value` into a new object.
 */
export const noPassword: NewPassword = { password: '', confirmation: '' }

/**
 * Stricter than the absence of error messages: two empty fields show no error but aren't ready,
 * because 0 is less than 8. Seven matching characters aren't ready either.
 */
export const isPasswordReady = ({ password, confirmation }: NewPassword): boolean =>
  password.length >= MIN_PASSWORD_LEN && password === confirmation

interface NewPasswordFieldsProps {
  value: NewPassword
  onChange: (value: NewPassword) => void
  readOnly: boolean
}

/** Fields for a new password and its repetition. */
export function NewPasswordFields({ value, onChange, readOnly }: NewPasswordFieldsProps) {
  const { t } = useT('settings')
  const id = useId()
  const { password, confirmation } = value
  // An empty field isn't marked, so the form doesn't open with an error.
  const isShort = password !== '' && password.length < MIN_PASSWORD_LEN
  // Compares from the first character of the repetition: with `abcdefgh` above, a half-typed `abc`
  // already counts as a mismatch until the rest is typed.
  const isMismatched = confirmation !== '' && confirmation !== password
  return (
    <>
      <Field>
        <FieldLabel htmlFor={`${id}-new`}>{t(($) => $.password.new_label)}</FieldLabel>
        <Input
          id={`${id}-new`}
          type="password"
          autoComplete="new-password"
          value={password}
          readOnly={readOnly}
          aria-invalid={isShort || undefined}
          onValueChange={(next) => onChange({ ...value, password: next })}
        />
        {isShort && <FieldError>{t(($) => $.password.too_short, { least: MIN_PASSWORD_LEN })}</FieldError>}
      </Field>
      <Field>
        <FieldLabel htmlFor={`${id}-repeat`}>{t(($) => $.password.repeat_label)}</FieldLabel>
        <Input
          id={`${id}-repeat`}
          type="password"
          autoComplete="new-password"
          value={confirmation}
          readOnly={readOnly}
          aria-invalid={isMismatched || undefined}
          onValueChange={(next) => onChange({ ...value, confirmation: next })}
        />
        {isMismatched && <FieldError>{t(($) => $.password.mismatch)}</FieldError>}
      </Field>
    </>
  )
}
