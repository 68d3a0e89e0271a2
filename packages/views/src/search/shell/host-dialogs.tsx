/*
 * Shows the dialogs for cancelling a run, deleting several issues and creating an autopilot,
 * outside the palette itself. The parent owns the `dialog` value, and `onClose` asks it to set
 * that to null. A retained copy then keeps the closing dialog mounted until `onOpenChangeComplete`
 * reports the end. The two confirmation dialogs run their mutation through `report` and show the
 * outcome as a toast.
 */
import { useCancelIssueRun } from '@quorvel/core/issues/mutations/cancel-run.ts'
import { useBatchDeleteIssues } from '@quorvel/core/issues/mutations/delete-issues.ts'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useState } from 'react'
import { toast } from 'sonner'
import type { AutopilotDialogProps } from '../../autopilots/dialog/autopilot-dialog.tsx'
import { TerminateTaskConfirmDialog } from '../../issues/actions/terminate-task-confirm-dialog.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import type { HostDialog } from './palette-types.ts'

/**
 * The loader has to supply a `default` export, so the named export is mapped to one. The props
 * come from a type-only import, which doesn't pull the dialog's code in early.
 */
const AutopilotDialog = lazyDialog<AutopilotDialogProps>(async () => ({
  default: (await import('../../autopilots/dialog/autopilot-dialog.tsx')).AutopilotDialog,
}))

interface PaletteHostDialogsProps {
  dialog: HostDialog | null
  onClose: () => void
}

/** The dialogs that commands open after the palette has closed. A closing dialog keeps its content until the animation ends. */
export default function PaletteHostDialogs({ dialog, onClose }: PaletteHostDialogsProps) {
  const [retained, setRetained] = useState<{ dialog: HostDialog; opening: number } | null>(null)
  // Compares by identity, so a new object of the same type counts as a new opening. If a second
  // dialog arrives while the first is closing, `opening` goes from 1 to 2 and the new key mounts
  // it with fresh state. The late completion of opening 1 then finds 2 and leaves it alone.
  if (dialog && dialog !== retained?.dialog) setRetained({ dialog, opening: (retained?.opening ?? 0) + 1 })
  if (!retained) return null

  const { opening } = retained
  const shared = {
    open: dialog !== null,
    onClose,
    onOpenChangeComplete: (open: boolean) => {
      // Another dialog may have opened during the closing animation.
      if (!open) setRetained((current) => (current?.opening === opening ? null : current))
    },
  }
  switch (retained.dialog.type) {
    case 'cancel-run':
      return <CancelRunDialog key={opening} dialog={retained.dialog} {...shared} />
    case 'batch-delete':
      return <BatchDeleteDialog key={opening} dialog={retained.dialog} {...shared} />
    case 'new-autopilot':
      return (
        <AutopilotDialog
          key={opening}
          mode="create"
          open={shared.open}
          onOpenChange={(open) => {
            if (!open) onClose()
          }}
          onOpenChangeComplete={shared.onOpenChangeComplete}
        />
      )
  }
}

/**
 * `Extract` picks the member of the union with this `type`, so each dialog can read its own
 * fields, such as `taskId`, without a check.
 */
interface HostDialogProps<Type extends HostDialog['type']> {
  dialog: Extract<HostDialog, { type: Type }>
  open: boolean
  onClose: () => void
  onOpenChangeComplete: (open: boolean) => void
}

function CancelRunDialog({ dialog, open, onClose, onOpenChangeComplete }: HostDialogProps<'cancel-run'>) {
  const { t } = useT('search')
  const { t: issues } = useT('issues')
  const report = useReportedChange()
  const { mutateAsync: cancel } = useCancelIssueRun(dialog.issueId)
  const stop = async () => {
    const isDone = await report(
      () => cancel(dialog.taskId),
      issues(($) => $.execution_log.cancel_failed),
    )
    // The text for a failure goes to `report`, so only the success message is left to show here.
    if (isDone) toast.success(t(($) => $.toast.run_cancelled))
  }
  return (
    <TerminateTaskConfirmDialog
      open={open}
      onOpenChange={(next) => {
        if (!next) onClose()
      }}
      onOpenChangeComplete={onOpenChangeComplete}
      showRunningNote={dialog.running}
      onConfirm={() => void stop()}
    />
  )
}

function BatchDeleteDialog({ dialog, open, onClose, onOpenChangeComplete }: HostDialogProps<'batch-delete'>) {
  const { t } = useT('issues')
  const report = useReportedChange()
  const { mutateAsync: deleteAll } = useBatchDeleteIssues()
  const { issues, clearSelection } = dialog
  const count = issues.length
  const remove = async () => {
    await report(
      async () => {
        // If 3 of 5 issues are deleted, the warning shows both numbers and the selection stays. It
        // is cleared only when the number deleted reaches `count`.
        const { deleted } = await deleteAll(issues.map(({ id }) => id))
        if (deleted < count) toast.warning(t(($) => $.batch.delete_partial, { deleted, count }))
        else {
          clearSelection()
          toast.success(t(($) => $.batch.delete_success, { count }))
        }
      },
      t(($) => $.batch.delete_failed),
    )
  }
  return (
    <Confirm
      open={open}
      onOpenChange={onClose}
      onOpenChangeComplete={onOpenChangeComplete}
      title={t(($) => $.batch.delete_dialog_title, { count })}
      description={t(($) => $.batch.delete_dialog_desc, { count })}
      cancelLabel={t(($) => $.batch.cancel)}
      confirmLabel={t(($) => $.batch.delete)}
      destructive
      onConfirm={remove}
    />
  )
}
