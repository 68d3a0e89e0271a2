import { useT } from '@quorvel/core/lib/use-t.ts'
import { ConfirmContent } from '@quorvel/ui/components/confirm-content.tsx'
import { AlertDialog } from '@quorvel/ui/components/alert-dialog.tsx'

interface TerminateTaskConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onOpenChangeComplete?: (open: boolean) => void
  onConfirm: () => void
  /** Whether the run has already started, which the dialog then mentions. */
  showRunningNote?: boolean
}

/** Asks for confirmation before a run is stopped. */
export function TerminateTaskConfirmDialog({
  open,
  onOpenChange,
  onOpenChangeComplete,
  onConfirm,
  showRunningNote = false,
}: TerminateTaskConfirmDialogProps) {
  const { t } = useT('issues')
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange} {...(onOpenChangeComplete && { onOpenChangeComplete })}>
      {/* Stops clicks, because React events also bubble to the row that renders this dialog. */}
      <ConfirmContent
        title={t(($) => $.terminate_dialog.title)}
        description={
          <>
            {t(($) => $.terminate_dialog.body)} {showRunningNote && t(($) => $.terminate_dialog.running_note)}
          </>
        }
        cancelLabel={t(($) => $.terminate_dialog.keep)}
        confirmLabel={t(($) => $.terminate_dialog.confirm)}
        destructive
        onConfirm={() => {
          onOpenChange(false)
          onConfirm()
        }}
        onClick={(event) => event.stopPropagation()}
      />
    </AlertDialog>
  )
}
