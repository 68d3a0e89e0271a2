import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'

interface EmailFieldProps {
  isFaulty: boolean
  describedBy: string | undefined
  readOnly: boolean
  /** Whether the field gets the focus when the page opens. */
  isFirst?: boolean
}

/**
 * The email field. Its text is shared by all ways to sign in, so that it is kept when the user switches between them.
 */
export function EmailField({ isFaulty, describedBy, readOnly, isFirst = true }: EmailFieldProps) {
  const { t } = useT('auth')
  const email = useSignInDraft((draft) => draft.email)
  return (
    <>
      <Label htmlFor="sign-in-email" className="mt-7">
        {t(($) => $.sign_in.email)}
      </Label>
      <Input
        id="sign-in-email"
        type="email"
        name="email"
        autoComplete="username"
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the page is there to be typed into
        autoFocus={isFirst}
        required
        spellCheck={false}
        className="mt-1.5 h-10 px-3"
        aria-invalid={isFaulty || undefined}
        aria-describedby={describedBy}
        readOnly={readOnly}
        value={email}
        onValueChange={(value) => useSignInDraft.setState({ email: value })}
      />
    </>
  )
}
