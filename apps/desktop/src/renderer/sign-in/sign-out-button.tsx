import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SignOutQuestion } from '@quorvel/views/auth/sign-out-question.tsx'
import { useState } from 'react'

/** Always asks for confirmation, because nobody can sign in again while the server can't be reached. */
export function SignOutButton() {
  const { t } = useT('auth')
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <Button variant="ghost" size="lg" className="h-10" onClick={() => setAsking(true)}>
        {t(($) => $.desktop.recovery.sign_out)}
      </Button>
      <SignOutQuestion open={isAsking} onOpenChange={setAsking} />
    </>
  )
}
