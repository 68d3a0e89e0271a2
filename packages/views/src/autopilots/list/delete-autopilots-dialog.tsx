import { hasStatus } from '@quorvel/core/api/api-error.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useDeleteAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Confirm } from '../../modals/confirm.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'

interface DeleteAutopilotsDialogProps {
  rows: readonly Autopilot[]
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called after all selected autopilots have been deleted. */
  onDeleted?: () => void
}

/** Asks for confirmation before deleting autopilots permanently. */
export function DeleteAutopilotsDialog({ rows, open, onOpenChange, onDeleted }: DeleteAutopilotsDialogProps) {
  const { t } = useT('autopilots')
  const { mutateAsync: deleteAutopilot } = useDeleteAutopilot()
  // The rows can disappear while the dialog is open, because others can delete the same autopilots.
  const asked = useLastWhileOpen(rows.length > 0, rows)
  const name = asked[0]?.title ?? ''
  const count = asked.length
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={
        count === 1
          ? t(($) => $.actions.delete_dialog.title)
          : t(($) => $.actions.delete_dialog.title_multiple, { count })
      }
      description={
        count === 1
          ? t(($) => $.actions.delete_dialog.description_single, { name })
          : t(($) => $.actions.delete_dialog.description, { count, name })
      }
      note={t(($) => $.actions.delete_dialog.warning)}
      cancelLabel={t(($) => $.actions.delete_dialog.cancel)}
      confirmLabel={t(($) => $.actions.delete_dialog.confirm)}
      busyLabel={t(($) => $.actions.delete_dialog.deleting)}
      destructive
      onConfirm={async () => {
        for (const { id } of asked)
          await deleteAutopilot(id).catch((error: unknown) => {
            if (!hasStatus(error, 404)) throw error
          })
        onDeleted?.()
      }}
    />
  )
}
