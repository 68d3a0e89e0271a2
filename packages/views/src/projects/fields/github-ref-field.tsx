import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { looksLikeCommitSha, validateGitRef } from '@quorvel/core/source-control/git-refs.ts'
import { Field, FieldDescription, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useId } from 'react'

/** Returns why a branch is invalid, or undefined if it is valid. `t` must belong to the namespace "projects". */
export function refErrorMessage(value: string, t: Lookup): string | undefined {
  // A commit is a valid ref, but agents open pull requests against it, and that is only possible for a branch.
  if (looksLikeCommitSha(value)) return t(($) => $.resources.ref_error_commit)
  const check = validateGitRef(value)
  if (check.ok) return undefined
  switch (check.reason) {
    case 'too_long':
      return t(($) => $.resources.ref_error_too_long)
    case 'invalid_characters':
      return t(($) => $.resources.ref_error_characters)
    default:
      return t(($) => $.resources.ref_error_format)
  }
}

/** Whether the branch is invalid. An empty text is valid and means the repository's default branch. */
export const githubRefHasError = (value: string): boolean => looksLikeCommitSha(value) || !validateGitRef(value).ok

export interface GithubRefFieldProps {
  value: string
  onChange: (text: string) => void
  /** Called on Enter. If undefined, Enter submits the surrounding form. */
  onSubmit?: () => void
  readOnly?: boolean
  id?: string
}

/** Text field for a repository's branch, with validation. */
export function GithubRefField({ value, onChange, onSubmit, readOnly, id }: GithubRefFieldProps) {
  const { t } = useT('projects')
  const ownId = useId()
  const inputId = id ?? ownId
  const noteId = `${inputId}-note`
  const error = refErrorMessage(value, t)
  return (
    <Field invalid={error !== undefined}>
      <FieldLabel htmlFor={inputId}>{t(($) => $.resources.ref_label)}</FieldLabel>
      <Input
        id={inputId}
        value={value}
        readOnly={readOnly}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent) || !onSubmit) return
          event.preventDefault()
          onSubmit()
        }}
        placeholder={t(($) => $.resources.ref_placeholder)}
        aria-invalid={error !== undefined}
        aria-describedby={noteId}
        spellCheck={false}
        autoCapitalize="off"
        autoCorrect="off"
        autoComplete="off"
        className="font-mono"
      />
      {error ? (
        <FieldError id={noteId}>{error}</FieldError>
      ) : (
        <FieldDescription id={noteId}>{t(($) => $.resources.ref_hint)}</FieldDescription>
      )}
    </Field>
  )
}
