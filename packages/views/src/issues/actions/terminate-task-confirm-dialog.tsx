/*
 * Fills the shared `Confirm` dialog with the texts for stopping a run. It keeps no state: the
 * caller holds `open` and does the actual stopping in `onConfirm`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Confirm } from '../../modals/confirm.tsx'

interface TerminateTaskConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Handed to `Confirm` unchanged, like the other callbacks.
   */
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
  // React renders `false` as nothing, so without the note only the body text is visible.
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.terminate_dialog.title)}
      description={
        <>
          {t(($) => $.terminate_dialog.body)} {showRunningNote && t(($) => $.terminate_dialog.running_note)}
        </>
      }
      cancelLabel={t(($) => $.terminate_dialog.keep)}
      confirmLabel={t(($) => $.terminate_dialog.confirm)}
      destructive
      onConfirm={onConfirm}
    />
  )
}
