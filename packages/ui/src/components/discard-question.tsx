import { useT } from '@quorvel/core/lib/use-t.ts'
import { AlertDialog } from './alert-dialog.tsx'
import { ConfirmContent, type ConfirmContentProps } from './confirm-content.tsx'

interface DiscardQuestionProps extends Omit<
  ConfirmContentProps,
  'title' | 'description' | 'cancelLabel' | 'confirmLabel' | 'onConfirm'
> {
  open: boolean
  /** Called if the person wants to go on. */
  onKeep: () => void
  onDiscard: () => void
}

/** Asks before typed text is discarded. Dialogs and popovers ask by themselves. */
export function DiscardQuestion({ open, onKeep, onDiscard, ...props }: DiscardQuestionProps) {
  const { t } = useT('ui')
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => !isOpen && onKeep()}>
      <ConfirmContent
        title={t(($) => $.kit.discard.title)}
        description={t(($) => $.kit.discard.description)}
        cancelLabel={t(($) => $.kit.discard.keep)}
        confirmLabel={t(($) => $.kit.discard.confirm)}
        destructive
        onConfirm={onDiscard}
        {...props}
      />
    </AlertDialog>
  )
}
