import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import type { RefObject } from 'react'

interface DiscardConfirmationProps {
  open: boolean
  /** Receives the focus afterwards. By default, the element that had it before. */
  finalFocus?: RefObject<HTMLElement | null>
  /** Called if the user wants to continue editing. */
  onKeep: () => void
  onDiscard: () => void
}

/** Asks for confirmation before unsaved settings or instructions are discarded. */
export function DiscardConfirmation({ open, finalFocus, onKeep, onDiscard }: DiscardConfirmationProps) {
  const { t } = useT('agents')
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => !isOpen && onKeep()}>
      <ConfirmContent
        title={t(($) => $.tabs.discard_dialog_title)}
        description={t(($) => $.tabs.discard_dialog_description)}
        cancelLabel={t(($) => $.tabs.discard_keep)}
        confirmLabel={t(($) => $.tabs.discard_confirm)}
        destructive
        finalFocus={finalFocus}
        onConfirm={onDiscard}
      />
    </AlertDialog>
  )
}
