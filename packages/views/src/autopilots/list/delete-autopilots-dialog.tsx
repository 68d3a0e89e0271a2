import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useDeleteAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Confirm } from '../../modals/confirm.tsx'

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
  const name = rows[0]?.title ?? ''
  const count = rows.length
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
        for (const { id } of rows) await deleteAutopilot(id)
        onDeleted?.()
      }}
    />
  )
}
