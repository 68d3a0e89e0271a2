import { useSignInDraft } from '@quorvel/core/auth/sign-in-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'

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
        ref={isFirst ? focusOnMount : null}
        id="sign-in-email"
        type="email"
        name="email"
        autoComplete="username"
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
