import { useLogout } from '@quorvel/core/auth/use-logout.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Confirm } from '@quorvel/views/modals/confirm.tsx'
import { useState } from 'react'

/** Asks for confirmation, because unsent text is lost: it can't be sent while the server is unreachable. */
export function SignOutButton() {
  const { t } = useT('auth')
  const signOut = useLogout()
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <Button variant="ghost" size="lg" className="h-10" onClick={() => setAsking(true)}>
        {t(($) => $.desktop.recovery.sign_out)}
      </Button>
      <Confirm
        open={isAsking}
        onOpenChange={setAsking}
        title={t(($) => $.desktop.recovery.sign_out_question)}
        description={t(($) => $.desktop.recovery.sign_out_effect)}
        cancelLabel={t(($) => $.desktop.recovery.cancel)}
        confirmLabel={t(($) => $.desktop.recovery.sign_out)}
        destructive
        onConfirm={signOut}
      />
    </>
  )
}
