import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { useCallback, useState } from 'react'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

export interface Confirmation {
  title: string
  description: string
  destructive?: boolean
  actionLabel: string
  /** Performs the action. Must report errors itself. */
  run: () => Promise<void>
}

/** Provides one confirmation dialog for all rows of the tab. */
export function useConfirmation() {
  const { t } = useT('settings')
  const [pending, setPending] = useState<Confirmation>()
  const shown = useLastWhileOpen(pending !== undefined, pending)
  const ask = useCallback((confirmation: Confirmation) => setPending(confirmation), [])
  const dialog = (
    <AlertDialog open={pending !== undefined} onOpenChange={(open) => !open && setPending(undefined)}>
      {shown && (
        <ConfirmContent
          title={shown.title}
          description={shown.description}
          cancelLabel={t(($) => $.members.confirm_cancel)}
          confirmLabel={shown.actionLabel}
          destructive={shown.destructive}
          onConfirm={() => {
            setPending(undefined)
            void shown.run()
          }}
        />
      )}
    </AlertDialog>
  )
  return { ask, dialog }
}
